/** Runs of the open project. */
export { uploadWorkflowFiles } from "./run-files.ts";
export { deleteRunHistoryItem, loadRunHistory, selectRun } from "./run-history.ts";
export { cancelWorkflowRun, run } from "./run.ts";
export { enqueueLocalRuntimeEvent } from "./runtime-events.ts";
export { cancelPendingUserInputRun, submitUserInput } from "./user-input.ts";
