/** What the user has chosen in a conversation. Without a choice there is nothing to keep. */
import { isRecord, sanitizeStringRecord } from "@orvanta/shared/json";
import {
  readToolPermissionPolicy,
  type WorkflowToolPermissionPolicyMap,
} from "@orvanta/shared/tool-permissions";

export function normalizeConversationComposerParamValues(
  value: unknown,
): Record<string, string> | undefined {
  return nonEmpty(sanitizeStringRecord(value));
}

/**
 * Drops a tool whose name is blank or whose policy is no record. The names that stay are not
 * trimmed, so " shell " and "shell" remain two entries.
 */
export function normalizeConversationToolPermissionPolicies(
  value: unknown,
): WorkflowToolPermissionPolicyMap | undefined {
  if (!isRecord(value)) return undefined;
  const policies = Object.entries(value).flatMap(([tool, policy]) =>
    tool.trim() !== "" && isRecord(policy) ? [[tool, readToolPermissionPolicy(policy)]] : [],
  );
  return nonEmpty(Object.fromEntries(policies));
}

/**
 * Makes a record without keys absent: { " ": {} } loses its one entry above and so gives
 * undefined.
 */
function nonEmpty<T extends object>(record: T): T | undefined {
  return Object.keys(record).length > 0 ? record : undefined;
}
