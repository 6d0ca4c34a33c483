export { throwIfContextAborted } from "./execution.ts";
export {
  runIf,
  type RunIfBranch,
  type RunIfBranchInfo,
  type RunIfElseBranch,
  type RunIfOptions,
} from "./run-if.ts";
export {
  DEFAULT_RUN_FOR_MAX_ITERATIONS,
  DEFAULT_RUN_WHILE_MAX_ITERATIONS,
  runFor,
  runWhile,
  type LoopExecutionInfo,
  type RunForOptions,
  type RunWhileOptions,
} from "./run-loop.ts";
export { runNode, runStreamNode, type WorkflowStreamNodeResult } from "./run-node.ts";
export {
  DEFAULT_RUN_WORKFLOW_MAX_DEPTH,
  RUN_WORKFLOW_DEPTH_METADATA_KEY,
  defineWorkflow,
  runWorkflow,
  safeRunWorkflow,
  type RunWorkflowConversationMode,
  type RunWorkflowKVMode,
  type RunWorkflowOptions,
  type WorkflowCallExecutionInfo,
} from "./run-workflow.ts";
export type * from "./types.ts";
