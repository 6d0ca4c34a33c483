/** Conversations: their messages, what waits in them, and what runs bring to them. */
export {
  deleteConversationQueuedInput,
  promoteConversationQueuedInput,
  startConversationQueues,
} from "./conversation-queue.ts";
export { hydrateLocalDesktopState } from "./conversation-turns.ts";
export {
  cancelConversationRun,
  createConversation,
  deleteConversation,
  runConversation,
  selectConversation,
} from "./conversations.ts";
