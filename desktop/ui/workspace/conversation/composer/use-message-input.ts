import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowProjectStructure } from "orvanta";
import { useState } from "react";
import {
  buildDefaultConversationArgs,
  readDefaultInput,
  type WorkflowFileReference,
} from "../../../model/conversations/index.ts";
import {
  argsToFormValues,
  argsToText,
  canFormHoldArgs,
  clearConversationComposerFormValues,
  formValuesToText,
  isRememberedParam,
  parseArgs,
  parseFileParamReferences,
  readConversationMessageText,
  replaceFileParamArgs,
  restoreConversationParamValues,
  type ParamFormValues,
} from "../../../model/params/index.ts";
import {
  changeConversationDraft,
  findConversation,
  readConversationDraft,
  resolveParams,
  useDesktopStore,
  type ConversationDraft,
  type ConversationPlace,
} from "../../../store/index.ts";
import { useParamsInput } from "../../input/index.ts";
import { useRememberedValues } from "./use-remembered-values.ts";

const NO_PARAMS: WorkflowParamDefinition[] = [];

/**
 * What goes with the next message of a conversation. A project asks for a message and its files, or for
 * arguments of its own. The draft holds what is written, so that it outlives the view.
 */
export function useMessageInput(
  place: ConversationPlace,
  conversationId: string,
  structure: WorkflowProjectStructure,
) {
  const accepted = readDefaultInput(structure.conversation);
  const draft = useDesktopStore((state) => readConversationDraft(state, conversationId));
  const [params] = useState(() => readParams(structure, accepted !== undefined));
  const [seed] = useState(() => {
    // Its own fields hold the rest.
    const isHeld = accepted || canFormHoldArgs(params, parseArgs(draft.argsText));
    return isHeld ? readStartValues(params, draft, place, conversationId) : undefined;
  });
  const remember = useRememberedValues(place, conversationId, params);
  const { messageText, attachments, argsText } = draft;
  const setArgsText = (text: string) => changeConversationDraft(conversationId, { argsText: text });
  const input = useParamsInput({
    params,
    argsText,
    onArgsTextChange: setArgsText,
    formValuesSeed: seed,
    draftText: accepted && messageText,
    onValuesChange: remember,
    onResolveParams: structure.paramResolver?.enabled
      ? (request, { signal }) => resolveParams(request, { signal })
      : undefined,
    createArgs:
      accepted &&
      ((values) =>
        buildDefaultConversationArgs({ message: messageText, attachments, params, values })),
  });
  const { args, values, composer } = input;
  const { inputMode, hasParams } = composer;
  const isForm = inputMode === "form" && hasParams;
  const message = accepted
    ? { messageText, attachments }
    : {
        messageText: readConversationMessageText(
          params,
          isForm ? "form" : "raw",
          values,
          argsText,
          args,
        ),
        attachments: readParamFiles(params, values),
      };

  return {
    ...input,
    accepted,
    draft,
    setArgsText,
    isForm,
    message: { args, ...message },
    hasInput: message.messageText.trim() !== "" || message.attachments.length > 0,
    /** From typed arguments; a form has a field for each file. */
    removeFile(fileId: string): void {
      const left = listFileParams(params).reduce((kept, param) => {
        const files = parseFileParamReferences(values[param.name]);
        return replaceFileParamArgs(
          kept,
          param,
          files.filter(({ id }) => id !== fileId),
        );
      }, args);
      setArgsText(argsToText(left));
    },
    /** After it was sent. Every other choice stays for the next message. */
    clear(): void {
      input.forgetIssues();
      if (accepted) {
        changeConversationDraft(conversationId, { messageText: "", attachments: [] });
        return;
      }
      const left = clearConversationComposerFormValues(params, values);
      composer.setFormValues(left);
      setArgsText(isForm ? formValuesToText(params, left) : "");
    },
  };
}

export type MessageInput = ReturnType<typeof useMessageInput>;

/** Beside a message of its own, only the choices that go along are asked for. */
function readParams(
  { params = NO_PARAMS }: WorkflowProjectStructure,
  hasDefaultInput: boolean,
): WorkflowParamDefinition[] {
  return hasDefaultInput ? params.filter(isRememberedParam) : params;
}

/** As they were left, or as the conversation remembers them. */
function readStartValues(
  params: WorkflowParamDefinition[],
  { argsText }: ConversationDraft,
  place: ConversationPlace,
  conversationId: string,
): ParamFormValues {
  const values = argsToFormValues(params, parseArgs(argsText));
  if (argsText) return values;
  const { composerParamValues } = findConversation(place, conversationId) ?? {};
  return restoreConversationParamValues(params, values, composerParamValues);
}

function readParamFiles(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
): WorkflowFileReference[] {
  return listFileParams(params).flatMap(({ name }) => parseFileParamReferences(values[name]));
}

function listFileParams(params: WorkflowParamDefinition[]): WorkflowParamDefinition[] {
  return params.filter(({ type }) => type === "file");
}
