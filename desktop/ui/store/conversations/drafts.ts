/**
 * What the user is writing in each conversation. It stays while they look something up in another view, and
 * another conversation has a box of its own.
 */
import { argsToText, EMPTY_PARAMS_DRAFT, mergeFileReferences } from "../../model/params/index.ts";
import type { WorkflowFileReference } from "../../model/conversations/index.ts";
import {
  addClipboardImageToWorkflowFiles,
  uploadRawWorkflowFiles,
  uploadWorkflowFiles,
} from "../attachments/index.ts";
import { useDesktopStore, type ConversationDraft, type DesktopState } from "../record/index.ts";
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

/** Files arrive late: they belong to the message that they were chosen for, whatever is shown by then. */
function addFiles(conversationId: string, files: WorkflowFileReference[]): void {
  if (files.length === 0) return;
  changeConversationDraft(conversationId, ({ attachments }) => ({
    attachments: mergeFileReferences(attachments, files),
  }));
}

/** Lets the user choose files for a message. Like those below, it fails with the reason. */
export async function uploadConversationFiles(
  conversationId: string,
  accept?: string[],
): Promise<void> {
  addFiles(conversationId, await uploadWorkflowFiles(accept, { conversationId }));
}

/** Adds files that were dropped or pasted. */
export async function uploadConversationRawFiles(
  conversationId: string,
  files: File[],
): Promise<void> {
  addFiles(conversationId, await uploadRawWorkflowFiles(files, { conversationId }));
}

export async function addClipboardImageToConversationFiles(conversationId: string): Promise<void> {
  addFiles(conversationId, await addClipboardImageToWorkflowFiles({ conversationId }));
}

/** Puts a copy of a waiting message into the composer. It goes on waiting until it is deleted. */
export function editConversationQueuedInput(
  conversationId: string,
  inputId: string,
  place: ConversationPlace = readOpenPlace(),
): void {
  const input = findQueuedInput(place, conversationId, inputId);
  if (!input) return;
  changeConversationDraft(conversationId, () => ({
    messageText: input.messageText,
    attachments: input.attachments ?? [],
    params: { argsText: argsToText(input.args) },
  }));
}
