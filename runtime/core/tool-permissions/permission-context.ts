/*
 * Builds the object through which a run looks up its tools and asks for their approval. The
 * definitions are normalised first and the policies then against them, so the order matters. A
 * lookup merges both on demand, and an approval request hands on the object itself with the
 * question handler and the run's identity.
 */
import { readTrimmedString } from "@orvanta/shared/json";
import {
  normalizeToolPermissionDefinitions,
  normalizeToolPermissionPolicies,
} from "@orvanta/shared/tool-permissions";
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
      // The policy is found by the declared name, not by the text passed in, so " mail " still
      // gets the entry of "mail". An undeclared name gives undefined.
      return definition && resolveToolPermissionDefinition(definition, policies[definition.name]);
    },
    requireToolApproval(input) {
      const metadata = { workflow: workflowName, runId };
      return requireWorkflowToolApproval({ toolPermissions, userInput, metadata }, input);
    },
  };
  return toolPermissions;
}

export function resolveToolPermissionDefinition(
  definition: WorkflowToolPermissionDefinition,
  policy: WorkflowToolPermissionPolicy | undefined,
): WorkflowResolvedTool {
  // `??` falls through on null and undefined alone, so a policy's explicit false beats a declared
  // true.
  return {
    ...definition,
    enabled: policy?.enabled ?? definition.enabled ?? true,
    autoApprove: policy?.autoApprove ?? definition.autoApprove ?? false,
  };
}
