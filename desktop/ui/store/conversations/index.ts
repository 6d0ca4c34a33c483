/** Conversations: their messages, what waits in them, and what runs bring to them. */
export {
  deleteConversationQueuedInput,
  promoteConversationQueuedInput,
  startConversationQueues,
} from "./conversation-queue.ts";
export {
  hydrateLocalDesktopState,
  persistWorkflowConversations,
  updateConversations,
} from "./stored-conversations.ts";
export {
  cancelConversationRun,
  createConversation,
  deleteConversation,
  readOpenConversations,
  runConversation,
  selectConversation,
} from "./conversations.ts";
