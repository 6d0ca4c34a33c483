import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useEffect, useRef, useState } from "react";
import { shallow } from "zustand/shallow";
import { registerUnsavedWork } from "../../../kit/unsaved-work/index.ts";
import { readConversationParamValues, type ParamFormValues } from "../../../model/params/index.ts";
import {
  findConversation,
  setConversationComposerParamValues,
  type ConversationPlace,
} from "../../../store/index.ts";

/** Each save changes the conversation, and stores it. */
const PAUSE_MS = 400;

/** Keeps the choices beside the message with their conversation, once the user pauses or leaves. */
export function useRememberedValues(
  place: ConversationPlace,
  conversationId: string,
  params: WorkflowParamDefinition[],
): (values: ParamFormValues) => void {
  // Either may change while the conversation is open: a project gets a new parameter, or another id.
  const newest = useRef({ place, params });
  useEffect(() => {
    newest.current = { place, params };
  }, [place, params]);
  const [saver] = useState(() => {
    let timer: ReturnType<typeof setTimeout> | undefined;
    let pending: ParamFormValues | undefined;
    const save = () => {
      clearTimeout(timer);
      if (!pending) return;
      const { place, params } = newest.current;
      const values = readConversationParamValues(params, pending);
      pending = undefined;
      const { composerParamValues = {} } = findConversation(place, conversationId) ?? {};
      if (shallow(values, composerParamValues)) return;
      setConversationComposerParamValues(conversationId, values, place);
    };
    return {
      save,
      remember(values: ParamFormValues) {
        pending = values;
        clearTimeout(timer);
        timer = setTimeout(save, PAUSE_MS);
      },
    };
  });
  useEffect(() => {
    const leave = registerUnsavedWork({ save: async () => saver.save() });
    return () => void leave();
  }, [saver]);
  return saver.remember;
}
