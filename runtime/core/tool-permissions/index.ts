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
  resolveToolPermissionDefinition,
  type WorkflowToolPermissionContextOptions,
} from "./permission-context.ts";
export {
  normalizeToolPermissionDefinitions,
  normalizeToolPermissionPolicies,
} from "@orvanta/shared/tool-permissions";
export type * from "./types.ts";
