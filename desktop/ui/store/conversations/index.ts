/** Conversations: their list, their messages, and what waits in them. */
export {
  deleteConversationQueuedInput,
  promoteConversationQueuedInput,
  reorderConversationQueuedInputs,
  startConversationQueues,
} from "./conversation-queue.ts";
export {
  addClipboardImageToConversationFiles,
  changeConversationDraft,
  completeConversationDraft,
  editConversationQueuedInput,
  readConversationDraft,
  uploadConversationFiles,
  uploadConversationRawFiles,
} from "./drafts.ts";
export {
  findConversation,
  readConversationsOfPlace,
  readOpenPlace,
  type ConversationPlace,
} from "./place.ts";
export { cancelConversationRun, runConversation, type ConversationInput } from "./sending.ts";
export { openConversation } from "./server-conversation.ts";
export {
  createConversation,
  deleteConversation,
  ensureConversation,
  renameConversation,
  selectConversation,
  setConversationComposerParamValues,
  setConversationTitleLocked,
  setConversationToolPermissionPolicy,
} from "./sessions.ts";
export { awaitStoredConversations, hydrateLocalDesktopState } from "./stored-state.ts";
