/** The state of the page, and everything that a view may do to it. */
export {
  deleteConversationQueuedInput,
  promoteConversationQueuedInput,
} from "./conversations/conversation-queue.ts";
export {
  cancelConversationRun,
  createConversation,
  deleteConversation,
  runConversation,
  selectConversation,
} from "./conversations/conversations.ts";
export {
  importLocalFolder,
  selectWorkflow,
  deleteProject,
  loadStructure,
  resolveParams,
  readSelectedProject,
} from "./projects/projects.ts";
export { uploadWorkflowFiles } from "./runs/run-files.ts";
export { deleteRunHistoryItem, selectRun } from "./runs/run-history.ts";
export { cancelWorkflowRun, run } from "./runs/run.ts";
export { startDesktopStore } from "./start.ts";
export { dismissError, showError, useDesktopStore } from "./record/index.ts";
export { cancelPendingUserInputRun, submitUserInput } from "./runs/user-input.ts";
