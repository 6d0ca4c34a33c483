/**
 * What the user is writing in each conversation. It stays while they look something up in another view, and
 * another conversation has a box of its own.
 */
import {
  argsToText,
  EMPTY_PARAMS_DRAFT,
  mergeFileReferences,
  parseArgs,
} from "../../model/params/index.ts";
import type { WorkflowFileReference } from "../../model/conversations/index.ts";
import {
  addClipboardImageToWorkflowFiles,
  uploadRawWorkflowFiles,
  uploadWorkflowFiles,
} from "../attachments/index.ts";
import {
  dismissError,
  useDesktopStore,
  type ConversationDraft,
  type DesktopState,
} from "../record/index.ts";
import { findQueuedInput, readOpenPlace, type ConversationPlace } from "./place.ts";

const EMPTY_DRAFT: ConversationDraft = {
  messageText: "",
  attachments: [],
  params: EMPTY_PARAMS_DRAFT,
};

export function readConversationDraft(
  { conversationDrafts }: DesktopState,
  conversationId: string,
): ConversationDraft {
  return conversationDrafts[conversationId] ?? EMPTY_DRAFT;
}

export function changeConversationDraft(
  conversationId: string,
  change: (draft: ConversationDraft) => Partial<ConversationDraft>,
): void {
  useDesktopStore.setState((state) => {
    const draft = readConversationDraft(state, conversationId);
    const changed = { ...draft, ...change(draft) };
    return { conversationDrafts: { ...state.conversationDrafts, [conversationId]: changed } };
  });
}

export function forgetConversationDraft(conversationId: string): void {
  useDesktopStore.setState(({ conversationDrafts }) => {
    const { [conversationId]: _forgotten, ...others } = conversationDrafts;
    return { conversationDrafts: others };
  });
}

/** The files that are on their way into a message, by conversation. */
const arrivals = new Map<string, Set<Promise<void>>>();

/** Files arrive late: they belong to the message that they were chosen for, whatever is shown by then. */
function addFiles(conversationId: string, files: Promise<WorkflowFileReference[]>): Promise<void> {
  dismissError();
  const coming = arrivals.get(conversationId) ?? new Set();
  arrivals.set(conversationId, coming);
  const arrival = files
    .then((added) => {
      if (added.length === 0) return;
      changeConversationDraft(conversationId, ({ attachments }) => ({
        attachments: mergeFileReferences(attachments, added),
      }));
    })
    .finally(() => coming.delete(arrival));
  coming.add(arrival);
  return arrival;
}

/**
 * For a message that is being sent: answers it with the files that are still on their way. Nothing where one of them
 * doesn't come, or the user goes on writing: then it stays in its box.
 */
export async function completeConversationDraft(
  conversationId: string,
): Promise<ConversationDraft | undefined> {
  const read = () => readConversationDraft(useDesktopStore.getState(), conversationId);
  const { messageText } = read();
  const coming = arrivals.get(conversationId);
  if (!coming?.size) return read();
  changeConversationDraft(conversationId, () => ({ isSending: true }));
  let isWhole = true;
  while (coming.size > 0) {
    const ends = await Promise.allSettled(coming);
    isWhole &&= ends.every(({ status }) => status === "fulfilled");
  }
  // The conversation may have been deleted.
  if (!read().isSending) return undefined;
  changeConversationDraft(conversationId, () => ({ isSending: false }));
  return isWhole && read().messageText === messageText ? read() : undefined;
}

/** Lets the user choose files for a message. Like those below, it fails with the reason. */
export async function uploadConversationFiles(
  conversationId: string,
  accept?: string[],
): Promise<void> {
  await addFiles(conversationId, uploadWorkflowFiles(accept, { conversationId }));
}

/** Adds files that were dropped or pasted. */
export async function uploadConversationRawFiles(
  conversationId: string,
  files: File[],
): Promise<void> {
  await addFiles(conversationId, uploadRawWorkflowFiles(files, { conversationId }));
}

export async function addClipboardImageToConversationFiles(conversationId: string): Promise<void> {
  await addFiles(conversationId, addClipboardImageToWorkflowFiles({ conversationId }));
}

/** Puts a copy of a waiting message into the composer. It goes on waiting until it is deleted. */
export function editConversationQueuedInput(
  conversationId: string,
  inputId: string,
  place: ConversationPlace = readOpenPlace(),
): void {
  const input = findQueuedInput(place, conversationId, inputId);
  if (!input) return;
  const { args, messageText, attachments = [] } = input;
  const told = argsToText(args);
  // What was typed as arguments stays as it was typed.
  const argsText = argsToText(parseArgs(messageText)) === told ? messageText : told;
  changeConversationDraft(conversationId, () => ({
    messageText,
    attachments,
    params: { argsText },
  }));
}
