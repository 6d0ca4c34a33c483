import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { WorkflowError } from "../base/errors/index.ts";
import type { WorkflowToolPermissionPolicyMap } from "../core/tool-permissions/types.ts";

/** A value that is no record would silently lift the user's restrictions, so it is refused. */
export function parseToolPermissionPoliciesJson(text: string): WorkflowToolPermissionPolicyMap {
  const policies = tryParseJson(text);
  if (isRecord(policies)) return policies as WorkflowToolPermissionPolicyMap;
  throw new WorkflowError({
    type: "input_validation",
    message: "Tool permission policies must be a JSON object that maps tool names to policies.",
  });
}
