/** The tools that a project declares, and what its user allows them: one rule for the run and for the page. */
import { isRecord, readTrimmedString } from "@orvanta/shared/json";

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

/** A tool of which both is known. */
export interface WorkflowResolvedTool extends WorkflowToolPermissionDefinition {
  enabled: boolean;
  autoApprove: boolean;
}

/** Of several tools with one name the first counts; a tool without a name can't be asked for. */
export function normalizeToolPermissionDefinitions(
  definitions: WorkflowToolPermissionDefinition[] = [],
): WorkflowResolvedTool[] {
  const tools = new Map<string, WorkflowResolvedTool>();
  for (const definition of definitions) {
    const name = readTrimmedString(definition.name);
    if (!name || tools.has(name)) continue;
    const label = readTrimmedString(definition.label);
    const description = readTrimmedString(definition.description);
    tools.set(name, {
      name,
      ...(label && { label }),
      ...(description && { description }),
      enabled: definition.enabled !== false,
      autoApprove: definition.autoApprove === true,
    });
  }
  return [...tools.values()];
}

/** The choices that concern a declared tool, reduced to what a policy can say. */
export function normalizeToolPermissionPolicies(
  policies: WorkflowToolPermissionPolicyMap | undefined,
  definitions: WorkflowToolPermissionDefinition[],
): WorkflowToolPermissionPolicyMap {
  const declared = new Set(definitions.map((tool) => tool.name));
  return Object.fromEntries(
    Object.entries(policies ?? {})
      .map(([name, policy]) => [name.trim(), policy] as const)
      .filter(([name, policy]) => declared.has(name) && isRecord(policy))
      .map(([name, policy]) => [name, readToolPermissionPolicy(policy)]),
  );
}

/** As much of a record as a policy can say. */
export function readToolPermissionPolicy({
  enabled,
  autoApprove,
}: {
  enabled?: unknown;
  autoApprove?: unknown;
}): WorkflowToolPermissionPolicy {
  return {
    ...(typeof enabled === "boolean" && { enabled }),
    ...(typeof autoApprove === "boolean" && { autoApprove }),
  };
}
