/*
 * Gathers the types that approval code passes around: the shared definitions and policies, and the
 * shapes of an approval request. Some shared types are both imported and exported, because a
 * re-export alone does not make a name usable in this module.
 */
import type {
  WorkflowResolvedTool,
  WorkflowToolPermissionDefinition,
  WorkflowToolPermissionPolicyMap,
} from "@orvanta/shared/tool-permissions";

export type {
  WorkflowResolvedTool,
  WorkflowToolPermissionDefinition,
  WorkflowToolPermissionPolicy,
  WorkflowToolPermissionPolicyMap,
} from "@orvanta/shared/tool-permissions";

export interface WorkflowToolApprovalInput {
  name: string;
  label?: string;
  description?: string;
  reason?: string;
  arguments?: unknown;
}

/**
 * The longer form carries the user's answer; a tool let through without a question gives the
 * shorter one. A refusal has no form here.
 */
export type WorkflowToolApprovalResult =
  { approved: true } | { approved: true; requestId: string; values: Record<string, unknown> };

export interface WorkflowToolPermissionContext {
  definitions: WorkflowToolPermissionDefinition[];
  policies: WorkflowToolPermissionPolicyMap;
  getTool(name: string): WorkflowResolvedTool | undefined;
  requireToolApproval(input: WorkflowToolApprovalInput): Promise<WorkflowToolApprovalResult>;
}
