import { isRecord, readTrimmedString } from "@orvanta/shared/json";
import { readToolPermissionPolicy } from "@orvanta/shared/tool-permissions";
import type { WorkflowUserInputContext } from "../user-input/types.ts";
import { requireWorkflowToolApproval } from "./approval.ts";
import type {
  WorkflowResolvedTool,
  WorkflowToolPermissionContext,
  WorkflowToolPermissionDefinition,
  WorkflowToolPermissionPolicy,
  WorkflowToolPermissionPolicyMap,
} from "./types.ts";

export interface WorkflowToolPermissionContextOptions {
  /** The tools that the executor declares. */
  definitions?: WorkflowToolPermissionDefinition[];
  /** The user's choices, which win over what the executor declares. */
  policies?: WorkflowToolPermissionPolicyMap;
  userInput?: WorkflowUserInputContext;
  workflowName: string;
  runId: string;
}

/** The tools of one run, with the user's choices for them. */
export function createWorkflowToolPermissionContext(
  options: WorkflowToolPermissionContextOptions,
): WorkflowToolPermissionContext {
  const { userInput, workflowName, runId } = options;
  const definitions = normalizeToolPermissionDefinitions(options.definitions);
  const policies = normalizeToolPermissionPolicies(options.policies, definitions);
  const toolPermissions: WorkflowToolPermissionContext = {
    definitions,
    policies,
    getTool(name) {
      const definition = definitions.find((tool) => tool.name === readTrimmedString(name));
      return definition && resolveToolPermissionDefinition(definition, policies[definition.name]);
    },
    requireToolApproval(input) {
      const metadata = { workflow: workflowName, runId };
      return requireWorkflowToolApproval({ toolPermissions, userInput, metadata }, input);
    },
  };
  return toolPermissions;
}

/** Of several tools with one name the first counts; a tool without a name can't be asked for. */
export function normalizeToolPermissionDefinitions(
  definitions: WorkflowToolPermissionDefinition[] = [],
): WorkflowToolPermissionDefinition[] {
  const tools = new Map<string, WorkflowToolPermissionDefinition>();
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

export function resolveToolPermissionDefinition(
  definition: WorkflowToolPermissionDefinition,
  policy: WorkflowToolPermissionPolicy | undefined,
): WorkflowResolvedTool {
  return {
    ...definition,
    enabled: policy?.enabled ?? definition.enabled ?? true,
    autoApprove: policy?.autoApprove ?? definition.autoApprove ?? false,
  };
}
