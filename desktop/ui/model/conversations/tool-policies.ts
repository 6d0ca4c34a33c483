import type { WorkflowToolPermissionPolicyMap } from "orvanta";
import {
  createWorkflowEntrypointScopeKey,
  sanitizeWorkflowToolPermissionPolicies,
  sanitizeWorkflowToolPermissionPolicyShape,
  type WorkflowStructureResult,
} from "../projects/index.ts";
import { findSession } from "./sessions.ts";
import type { WorkflowConversations } from "./types.ts";

interface RunPolicySource {
  /** Of runs outside conversations, under an entrypoint's scope or a project id. */
  toolPermissionPolicies: Record<string, WorkflowToolPermissionPolicyMap>;
  workflowConversations: WorkflowConversations;
  /** The one that is loaded, of whichever target. */
  structure: WorkflowStructureResult | null;
}

/**
 * What the tools of a run may do. A conversation has policies of its own; those of an entrypoint never
 * apply to it. Tools that are not declared any more are left out, as far as the structure tells of the run.
 */
export function readWorkflowToolPermissionPolicies(
  { toolPermissionPolicies, workflowConversations, structure: loaded }: RunPolicySource,
  run: {
    workflowId: string;
    conversationId?: string;
    entrypointId?: string;
    resolvedTarget?: string;
  },
): WorkflowToolPermissionPolicyMap {
  const { workflowId, conversationId, entrypointId, resolvedTarget } = run;
  if (!workflowId) return {};
  const structure = loaded?.structure;
  const loadedTarget = loaded?.resolvedTarget || loaded?.target;
  const entrypoint = structure?.entrypoints?.find(({ id }) => id === entrypointId);
  if (conversationId) {
    const session = findSession(workflowConversations, workflowId, conversationId);
    const policies = session?.toolPermissionPolicies;
    // The developer assistant runs beside the open project, which may have no structure.
    if (loaded?.workflowId !== workflowId) {
      return sanitizeWorkflowToolPermissionPolicyShape(policies);
    }
    return sanitizeWorkflowToolPermissionPolicies(policies, entrypoint?.tools ?? structure?.tools);
  }
  const target = resolvedTarget ?? loadedTarget ?? "latest";
  const scope = entrypointId
    ? createWorkflowEntrypointScopeKey(workflowId, target, entrypointId)
    : workflowId;
  const policies = toolPermissionPolicies[scope];
  const isOfAnother =
    entrypointId && resolvedTarget && (loadedTarget !== resolvedTarget || !entrypoint);
  return isOfAnother
    ? sanitizeWorkflowToolPermissionPolicyShape(policies)
    : sanitizeWorkflowToolPermissionPolicies(policies, entrypoint?.tools ?? structure?.tools);
}
