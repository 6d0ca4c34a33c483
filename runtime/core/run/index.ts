export { createExecutionLimitLayer, type WorkflowRuntimeLayer } from "./layers.ts";
export { parseWorkflowParamValues } from "./param-values.ts";
export { createWorkflowRunId } from "./run-id.ts";
export {
  createWorkflowRuntime,
  WorkflowRuntime,
  type WorkflowRuntimeFinish,
  type WorkflowRuntimeOptions,
} from "./runtime.ts";
export type { WorkflowContext } from "./context.ts";
