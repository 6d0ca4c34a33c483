import type { WorkflowProjectStructure } from "orvanta";
import { useMemo, type RefObject } from "react";
import { createParamsSignature } from "../../../model/params/index.ts";
import {
  readConversationDraft,
  useDesktopStore,
  type ConversationPlace,
} from "../../../store/index.ts";
import { MessageComposer } from "./message-composer.tsx";

export interface ComposerProps {
  place: ConversationPlace;
  conversationId: string;
  structure: WorkflowProjectStructure;
  /** Of the field in which the message is written. */
  inputRef?: RefObject<HTMLTextAreaElement | null>;
}

/** Begins anew with another conversation, with other parameters, and with a text that comes from elsewhere. */
export function Composer(props: ComposerProps) {
  const { conversationId, structure } = props;
  const { params = [], conversation } = structure;
  const revision = useDesktopStore(
    (state) => readConversationDraft(state, conversationId).revision,
  );
  const signature = useMemo(
    () => createParamsSignature({ params }) + JSON.stringify(conversation),
    [params, conversation],
  );
  return (
    <MessageComposer
      key={JSON.stringify([conversationId, revision, signature])}
      // Whoever has asked for the text goes on with it.
      autoFocus={revision > 0}
      {...props}
    />
  );
}
