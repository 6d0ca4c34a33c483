/** Reads what names a value (scope, names, key), who wrote it, and whether it can be a value at all. */
import { isRecord, readTrimmedString } from "@orvanta/shared/json";

import { WorkflowError } from "../../base/errors/index.ts";
import type {
  WorkflowKVNamespaceInput,
  WorkflowKVScope,
  WorkflowKVStoreInput,
  WorkflowKVWriteSource,
} from "./types.ts";

const SCOPES: readonly unknown[] = ["global", "workflow", "conversation"];
const SOURCE_FIELDS = ["workflowName", "runId", "conversationId"] as const;

export function isWorkflowKVScope(value: unknown): value is WorkflowKVScope {
  return SCOPES.includes(value);
}

export function isWorkflowKVWriteSource(value: unknown): value is WorkflowKVWriteSource {
  return (
    isRecord(value) &&
    SOURCE_FIELDS.every((field) => value[field] === undefined || typeof value[field] === "string")
  );
}

/** The trimmed identity with exactly the fields of its scope, in the order in which they are stored. */
export function normalizeWorkflowKVStoreInput(input: WorkflowKVStoreInput): WorkflowKVStoreInput {
  const key = trimmedText(input.key);
  if (!key) throw createInvalidKVInputError("Workflow KV key must be a non-empty string.");
  return { ...normalizeWorkflowKVNamespaceLockInput(input), key };
}

export function normalizeWorkflowKVNamespaceLockInput(
  input: WorkflowKVNamespaceInput,
): WorkflowKVNamespaceInput {
  switch (input.scope) {
    case "global":
      return { scope: "global" };
    case "workflow":
      return { scope: "workflow", workflowName: normalizeWorkflowName(input.workflowName) };
    case "conversation":
      return {
        scope: "conversation",
        workflowName: normalizeWorkflowName(input.workflowName),
        conversationId: normalizeConversationId(input.conversationId),
      };
    default:
      throw createUnsupportedScopeError((input as { scope: unknown }).scope);
  }
}

/** One text for one entry, whatever else a record says of it. */
export function createKVEntryIdentity(entry: {
  scope: WorkflowKVScope;
  workflowName?: string;
  conversationId?: string;
  key: string;
}): string {
  const { scope, workflowName = null, conversationId = null, key } = entry;
  return JSON.stringify([scope, workflowName, conversationId, key]);
}

export function isSameKVNamespace(
  left: WorkflowKVNamespaceInput,
  right: WorkflowKVNamespaceInput,
): boolean {
  return (
    createKVEntryIdentity({ ...left, key: "" }) === createKVEntryIdentity({ ...right, key: "" })
  );
}

export function normalizeWorkflowName(name: unknown): string {
  const workflowName = trimmedText(name);
  if (workflowName) return workflowName;
  throw createInvalidKVInputError("Workflow KV workflow scope requires a workflow name.");
}

export function normalizeConversationId(id: unknown): string {
  const conversationId = trimmedText(id);
  if (conversationId) return conversationId;
  throw createInvalidKVInputError("Workflow KV conversation scope requires a conversation id.");
}

export function normalizeWorkflowKVWriteSource(
  source: WorkflowKVWriteSource | undefined,
): WorkflowKVWriteSource | undefined {
  const normalized: WorkflowKVWriteSource = {};
  for (const field of SOURCE_FIELDS) {
    const value: unknown = source?.[field];
    if (value === undefined) continue;
    if (typeof value !== "string") {
      throw createInvalidKVInputError(`Workflow KV source ${field} must be a string.`);
    }
    normalized[field] = value;
  }
  return Object.keys(normalized).length > 0 ? normalized : undefined;
}

export function assertKVValue(value: unknown): void {
  if (value === undefined) {
    throw createInvalidKVInputError("Workflow KV value cannot be undefined.");
  }
  // Its JSON text would be "{}": an `await` that was forgotten would replace the value by nothing.
  if (value instanceof Promise) {
    value.catch(() => {});
    throw createInvalidKVInputError(
      "Workflow KV value must be JSON serializable. This one is a promise: await it before, and give updateValue no async function.",
      { cause: "The value is a promise that was not awaited." },
    );
  }
}

export function createUnsupportedScopeError(scope: unknown): WorkflowError {
  return createInvalidKVInputError(`Unsupported workflow KV scope: ${String(scope)}.`, { scope });
}

export function createInvalidKVInputError(
  message: string,
  metadata?: Record<string, unknown>,
): WorkflowError {
  return new WorkflowError({ type: "input_validation", message, metadata });
}

/** A failure of the stored files or their locks, where the caller's input is in order. */
export function createKVStorageError(
  message: string,
  metadata?: Record<string, unknown>,
): WorkflowError {
  return new WorkflowError({ type: "workflow_execution", message, metadata });
}

/** Half an emoji, as cutting a text may leave it, has no place in a file's name. */
function trimmedText(value: unknown): string | undefined {
  return readTrimmedString(value)?.toWellFormed();
}
