/** What the user allows the tools that a project declares. */
import { isRecord } from "@orvanta/shared/json";
import {
  normalizeToolPermissionDefinitions,
  normalizeToolPermissionPolicies,
  readToolPermissionPolicy,
  type WorkflowResolvedTool,
  type WorkflowToolPermissionDefinition,
  type WorkflowToolPermissionPolicyMap,
} from "@orvanta/shared/tool-permissions";
import type { DisabledTools } from "../../../host/schedules/types.ts";
import { readLocalEntrypoint } from "./entrypoint-scope.ts";

/** The policies of declared tools alone. */
export function sanitizeWorkflowToolPermissionPolicies(
  policies?: WorkflowToolPermissionPolicyMap,
  tools?: WorkflowToolPermissionDefinition[],
): WorkflowToolPermissionPolicyMap {
  return normalizeToolPermissionPolicies(policies, normalizeToolPermissionDefinitions(tools));
}

/** One row for each declared tool; where the user has chosen nothing, the declaration counts. */
export function resolveWorkflowToolPermissionPolicies(
  tools?: WorkflowToolPermissionDefinition[],
  policies?: WorkflowToolPermissionPolicyMap,
): WorkflowResolvedTool[] {
  const declared = normalizeToolPermissionDefinitions(tools);
  const chosen = normalizeToolPermissionPolicies(policies, declared);
  return declared.map((tool) => ({ ...tool, ...chosen[tool.name] }));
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

/** Those that are switched off for entrypoints of this machine. */
export function listDisabledTools(
  policies: Record<string, WorkflowToolPermissionPolicyMap>,
): DisabledTools[] {
  return Object.entries(policies).flatMap(([scope, tools]) => {
    const entrypoint = readLocalEntrypoint(scope);
    const names = Object.keys(tools).filter((name) => tools[name]!.enabled === false);
    return entrypoint && names.length > 0 ? [{ ...entrypoint, names }] : [];
  });
}
