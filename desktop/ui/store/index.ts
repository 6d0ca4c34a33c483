/** The state of the page, and everything that a view may do to it. */
export {
  deleteConversationQueuedInput,
  promoteConversationQueuedInput,
} from "./conversation-queue.ts";
export {
  cancelConversationRun,
  createConversation,
  deleteConversation,
  runConversation,
  selectConversation,
} from "./conversations.ts";
export * from "./projects.ts";
export * from "./run-files.ts";
export { deleteRunHistoryItem, loadRunHistory, selectRun } from "./run-history.ts";
export { cancelWorkflowRun, run } from "./run.ts";
export { startDesktopStore } from "./start.ts";
export { dismissError, showError, useDesktopStore, type DesktopState } from "./store.ts";
export { cancelPendingUserInputRun, submitUserInput } from "./user-input.ts";
