export { isProjectGroupHostDataPath } from "./host-data.ts";
export {
  createWorkflowProjectDependencyLocks,
  parseWorkflowProjectDependencyLocks,
  type WorkflowProjectDependencyLocalizedError,
  type WorkflowProjectDependencyLock,
  type WorkflowProjectDependencySelection,
} from "./locks.ts";
