/** A tool that an executor declares because its use needs permission. */
export interface WorkflowToolPermissionDefinition {
  name: string;
  label?: string;
  description?: string;
  /** Default true. */
  enabled?: boolean;
  /** Default false. */
  autoApprove?: boolean;
}

/** The user's choice for one tool; a value that is present wins over the declared one. */
export interface WorkflowToolPermissionPolicy {
  enabled?: boolean;
  autoApprove?: boolean;
}

export type WorkflowToolPermissionPolicyMap = Record<string, WorkflowToolPermissionPolicy>;

export interface WorkflowToolApprovalInput {
  name: string;
  label?: string;
  description?: string;
  reason?: string;
  arguments?: unknown;
}

export type WorkflowToolApprovalResult =
  { approved: true } | { approved: true; requestId: string; values: Record<string, unknown> };

export interface WorkflowResolvedTool {
  name: string;
  label?: string;
  description?: string;
  enabled: boolean;
  autoApprove: boolean;
}

export interface WorkflowToolPermissionContext {
  definitions: WorkflowToolPermissionDefinition[];
  policies: WorkflowToolPermissionPolicyMap;
  getTool(name: string): WorkflowResolvedTool | undefined;
  requireToolApproval(input: WorkflowToolApprovalInput): Promise<WorkflowToolApprovalResult>;
}
