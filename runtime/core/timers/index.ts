export {
  createWorkflowTimerContext,
  type WorkflowTimerContext,
  type WorkflowTimerContextOptions,
  type WorkflowTimerFinish,
} from "./timer-context.ts";
export {
  TimerNode,
  createTimerNode,
  endTimer,
  type WorkflowTimerNodeOptions,
} from "./timer-node.ts";
export type * from "./types.ts";
