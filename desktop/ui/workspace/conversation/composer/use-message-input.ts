/*
 * Gathers what is written for the next message into one object that can be completed and cleared.
 * readDefaultInput decides between two modes: with accepted set, text and files come from the
 * draft and further parameters stand beside them; otherwise both are derived from the project's
 * own parameters. Edits pass through useParamsInput and are written back to the draft in the
 * store. A sender calls complete() first and hands its result to clear().
 */
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { WorkflowProjectStructure } from "orvanta";
import { useMemo } from "react";
import {
  buildDefaultConversationArgs,
  listParamsBesideMessage,
  readDefaultInput,
  type WorkflowFileReference,
} from "../../../model/conversations/index.ts";
import {
  argsToText,
  clearConversationComposerFormValues,
  createDefaultFormValues,
  parseFileParamReferences,
  readConversationMessageText,
  replaceFileParamArgs,
  restoreConversationParamValues,
  shouldResolveParamsOnInput,
  type ParamFormValues,
} from "../../../model/params/index.ts";
import {
  changeConversationDraft,
  completeConversationDraft,
  findConversation,
  readConversationDraft,
  resolveParams,
  useDesktopStore,
  type ConversationDraft,
  type ConversationInput,
  type ConversationPlace,
} from "../../../store/index.ts";
import { useParamsInput, type EnteredParams } from "../../input/index.ts";
import { useRememberedValues } from "./use-remembered-values.ts";

/**
 * One array for every render; a new one each time would make the memos below compute again.
 */
const NO_PARAMS: WorkflowParamDefinition[] = [];

/**
 * What goes with the next message of a conversation. A project asks for a message and its files, or for
 * arguments of its own. The draft holds what is written, so that it outlives the view.
 */
export function useMessageInput(
  place: ConversationPlace,
  conversationId: string,
  structure: WorkflowProjectStructure,
  onReady: () => void,
) {
  const { conversation, params: declared = NO_PARAMS, paramResolver } = structure;
  const accepted = useMemo(() => readDefaultInput(conversation), [conversation]);
  // These are the fields to be filled in apart from the message; declared remains the full list,
  // from which arguments are built and resolved.
  const params = useMemo(
    () => (accepted ? listParamsBesideMessage(declared) : declared),
    [accepted, declared],
  );
  // The conversation is looked up without subscribing to it, so values remembered while the user
  // writes don't change the start values. One that isn't found counts as having none remembered.
  const startValues = useMemo(() => {
    const { composerParamValues } = findConversation(place, conversationId) ?? {};
    const defaults = createDefaultFormValues(params);
    return restoreConversationParamValues(params, defaults, composerParamValues);
  }, [place, conversationId, params]);
  const draft = useDesktopStore((state) => readConversationDraft(state, conversationId));
  const { messageText, attachments } = draft;
  const remember = useRememberedValues(place, conversationId, params);

  const readMessage = ({ isForm, values, args }: EnteredParams) => {
    if (accepted) return { messageText, attachments };
    const inputMode = isForm ? "form" : "raw";
    const { argsText } = draft.params;
    return {
      messageText: readConversationMessageText(params, inputMode, values, argsText, args),
      attachments: readParamFiles(params, values),
    };
  };
  // The draft is an argument because complete() builds from the finished one, while the arguments
  // shown meanwhile come from the one last rendered.
  const createDefaultArgs = (written: ConversationDraft, values: ParamFormValues) =>
    buildDefaultConversationArgs({
      message: written.messageText,
      attachments: written.attachments,
      params: declared,
      values,
    });
  const input = useParamsInput({
    params,
    declaredParams: declared,
    draft: draft.params,
    onDraftChange(change) {
      // The change is applied to the params now in the store, not to those last rendered, so that
      // two edits in quick succession don't undo each other.
      changeConversationDraft(conversationId, (current) => {
        const changed = change(current.params);
        // Only values of the form are remembered; a change that leaves no form has none to offer.
        if (changed.form) remember(changed.form.values);
        return { params: changed };
      });
    },
    startValues,
    conversationId,
    onReady,
    readDraftText: (entered) => readMessage(entered).messageText,
    onResolveParams: paramResolver?.enabled
      ? (request, { signal }) => resolveParams(request, { signal, project: place })
      : undefined,
    // That may stand at the message itself.
    resolveOnInput: shouldResolveParamsOnInput(declared),
    createArgs: accepted && ((values) => createDefaultArgs(draft, values)),
  });
  const message = { args: input.args, ...readMessage(input) };

  return {
    ...input,
    accepted,
    draft,
    message,
    hasInput: message.messageText.trim() !== "" || message.attachments.length > 0,
    /** From typed arguments; a form has a field for each file. */
    removeFile(fileId: string): void {
      // Each file parameter takes its turn on the arguments that the one before has left, so a
      // file that stands in two of them goes from both.
      const left = listFileParams(params).reduce((kept, param) => {
        const files = parseFileParamReferences(input.values[param.name]);
        return replaceFileParamArgs(
          kept,
          param,
          files.filter(({ id }) => id !== fileId),
        );
      }, input.args);
      input.setArgsText(argsToText(left));
    },
    /** The message as it goes: with the files that are still on their way. Nothing when it has to stay. */
    async complete(): Promise<ConversationInput | undefined> {
      // Arguments of a project's own go as they stand; only the draft of a message can have files
      // under way.
      if (!accepted) return message;
      const whole = await completeConversationDraft(conversationId);
      if (!whole) return undefined;
      const { messageText, attachments } = whole;
      // Built anew, since input.args was made from the draft as it was before its last files
      // arrived.
      return { args: createDefaultArgs(whole, input.values), messageText, attachments };
    },
    /** After it was sent. Every other choice stays for the next message, and so does a file that came later. */
    clear({ attachments = [] }: ConversationInput): void {
      input.forgetIssues();
      // They would stand in front of the next message.
      input.openAdvancedOptions(false);
      if (accepted) {
        // Files are compared by identity, so this needs the very objects that were sent: if two
        // were sent and a third came meanwhile, the third remains.
        changeConversationDraft(conversationId, (current) => ({
          messageText: "",
          attachments: current.attachments.filter((file) => !attachments.includes(file)),
        }));
        for (const { name } of listFileParams(params)) {
          // The value from the render in which sending began. The field is emptied only if it
          // still holds exactly that; files chosen since then stay for the next message.
          const sent = input.values[name];
          if (!sent) continue;
          input.composer.handleFormFieldChange(name, (files) => (files === sent ? "" : files));
        }
      } else if (input.isForm) {
        const left = clearConversationComposerFormValues(params, input.values);
        input.composer.setFormValues(left);
      } else {
        input.setArgsText("");
      }
    },
  };
}

/**
 * Inferred from the hook, so the components that take it follow whatever it returns.
 */
export type MessageInput = ReturnType<typeof useMessageInput>;

function readParamFiles(
  params: WorkflowParamDefinition[],
  values: ParamFormValues,
): WorkflowFileReference[] {
  // One flat list in the order of the parameters: two files in the first and one in the second
  // give three.
  return listFileParams(params).flatMap(({ name }) => parseFileParamReferences(values[name]));
}

function listFileParams(params: WorkflowParamDefinition[]): WorkflowParamDefinition[] {
  return params.filter(({ type }) => type === "file");
}
