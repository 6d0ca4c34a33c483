export {
  WorkflowTimeoutError,
  clearWorkflowTimeout,
  createAbortedWorkflowResult,
  createWorkflowAbortController,
  createWorkflowAbortError,
  createWorkflowTimeout,
  isAbortFailure,
  normalizePositiveInteger,
  readTimeoutMs,
  throwIfAborted,
} from "./abort.ts";
