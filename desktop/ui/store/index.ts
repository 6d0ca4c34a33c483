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
export {
  importLocalFolder,
  selectWorkflow,
  deleteProject,
  loadStructure,
  resolveParams,
  readSelectedProject,
} from "./projects.ts";
export { uploadWorkflowFiles } from "./run-files.ts";
export { deleteRunHistoryItem, selectRun } from "./run-history.ts";
export { cancelWorkflowRun, run } from "./run.ts";
export { startDesktopStore } from "./start.ts";
export { dismissError, showError, useDesktopStore } from "./store.ts";
export { cancelPendingUserInputRun, submitUserInput } from "./user-input.ts";
