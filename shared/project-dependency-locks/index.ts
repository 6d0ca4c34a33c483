export { isProjectGroupHostDataPath } from "./host-data.ts";
export {
  createWorkflowProjectDependencyLocks,
  parseWorkflowProjectDependencyLocks,
  type WorkflowProjectDependencyLocalizedError,
  type WorkflowProjectDependencyLock,
} from "./locks.ts";
