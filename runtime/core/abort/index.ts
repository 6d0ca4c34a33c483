export {
  WorkflowTimeoutError,
  clearWorkflowTimeout,
  createAbortedWorkflowResult,
  createWorkflowAbortController,
  createWorkflowAbortError,
  createWorkflowTimeout,
  normalizePositiveInteger,
  readTimeoutMs,
  throwIfAborted,
} from "./abort.ts";
