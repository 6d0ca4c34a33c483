import { isRecord } from "@orvanta/shared/json";
import { WorkflowError } from "../errors/index.ts";
import type { WorkflowToolPermissionPolicyMap } from "../tool-permissions/types.ts";

/** A value that is no record would silently lift the user's restrictions, so it is refused. */
export function parseToolPermissionPoliciesJson(text: string): WorkflowToolPermissionPolicyMap {
  const policies = parseJson(text);
  if (isRecord(policies)) return policies as WorkflowToolPermissionPolicyMap;
  throw new WorkflowError({
    type: "input_validation",
    message: "Tool permission policies must be a JSON object that maps tool names to policies.",
  });
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
