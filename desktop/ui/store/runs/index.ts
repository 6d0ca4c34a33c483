/** Runs of the open project. */
export { setWorkflowEntrypointArgsText } from "./entrypoint-arguments.ts";
export { uploadWorkflowFiles } from "./run-files.ts";
export { loadRunLogs } from "./run-logs.ts";
export { cancelWorkflowRun, run } from "./run.ts";
export { enqueueLocalRuntimeEvent } from "./runtime-events.ts";
export { cancelPendingUserInputRun, submitUserInput } from "./user-input.ts";
