export {
  createToolApprovalGate,
  type WorkflowToolApprovalGate,
  type WrappedToolOptions,
} from "./approval-gate.ts";
export {
  createToolApprovalRequest,
  readApprovalDecision,
  requireWorkflowToolApproval,
  type ToolApprovalContext,
} from "./approval.ts";
export {
  createWorkflowToolPermissionContext,
  normalizeToolPermissionDefinitions,
  normalizeToolPermissionPolicies,
  resolveToolPermissionDefinition,
  type WorkflowToolPermissionContextOptions,
} from "./permission-context.ts";
export type * from "./types.ts";
