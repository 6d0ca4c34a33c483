/** The tools that a project declares, and what the user allows them: as the runtime decides it. */
import { isRecord, readTrimmedString } from "@orvanta/shared/json";
import { readToolPermissionPolicy } from "@orvanta/shared/tool-permissions";
import type { WorkflowToolPermissionDefinition, WorkflowToolPermissionPolicyMap } from "orvanta";

export interface ResolvedToolPermission extends WorkflowToolPermissionDefinition {
  enabled: boolean;
  autoApprove: boolean;
}

/** Of several tools with one name the first counts. */
export function normalizeWorkflowToolPermissions(
  tools: WorkflowToolPermissionDefinition[] = [],
): ResolvedToolPermission[] {
  const declared = new Map<string, ResolvedToolPermission>();
  for (const tool of tools) {
    const name = readTrimmedString(tool.name);
    if (!name || declared.has(name)) continue;
    declared.set(name, {
      name,
      label: readTrimmedString(tool.label),
      description: readTrimmedString(tool.description),
      enabled: tool.enabled !== false,
      autoApprove: tool.autoApprove === true,
    });
  }
  return [...declared.values()];
}

/** The policies of declared tools alone. */
export function sanitizeWorkflowToolPermissionPolicies(
  policies: WorkflowToolPermissionPolicyMap = {},
  tools?: WorkflowToolPermissionDefinition[],
): WorkflowToolPermissionPolicyMap {
  const declared = new Set(normalizeWorkflowToolPermissions(tools).map(({ name }) => name));
  return Object.fromEntries(
    Object.entries(policies)
      .filter(([name, policy]) => declared.has(name.trim()) && isRecord(policy))
      .map(([name, policy]) => [name.trim(), readToolPermissionPolicy(policy)]),
  );
}

/** One row for each declared tool; where the user has chosen nothing, the declaration counts. */
export function resolveWorkflowToolPermissionPolicies(
  tools?: WorkflowToolPermissionDefinition[],
  policies?: WorkflowToolPermissionPolicyMap,
): ResolvedToolPermission[] {
  const chosen = sanitizeWorkflowToolPermissionPolicies(policies, tools);
  return normalizeWorkflowToolPermissions(tools).map((tool) => ({ ...tool, ...chosen[tool.name] }));
}

/** Policies by scope and tool, as far as what was stored can be read. */
export function readToolPermissionPolicies(
  stored: Record<string, unknown>,
): Record<string, WorkflowToolPermissionPolicyMap> {
  return Object.fromEntries(
    Object.entries(stored)
      .filter(([, policies]) => isRecord(policies))
      .map(([scope, policies]) => [scope, sanitizeWorkflowToolPermissionPolicyShape(policies)]),
  );
}

/** The policies by tool, whichever tools are declared. */
export function sanitizeWorkflowToolPermissionPolicyShape(
  policies: unknown,
): WorkflowToolPermissionPolicyMap {
  return Object.fromEntries(
    Object.entries(isRecord(policies) ? policies : {}).flatMap(([name, policy]) =>
      name.trim() && isRecord(policy) ? [[name.trim(), readToolPermissionPolicy(policy)]] : [],
    ),
  );
}
