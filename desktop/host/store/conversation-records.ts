/** What is kept of conversations: the rules for their records, without the database. */
import {
  normalizeConversationComposerParamValues,
  normalizeConversationToolPermissionPolicies,
  readMessageFields,
  readQueuedInput,
} from "@orvanta/shared/conversations";
import { definedFields, isRecord } from "@orvanta/shared/json";
import { normalizeIsoString } from "@orvanta/shared/records";
import { normalizeWorkflowFileReferences } from "./file-references.ts";
import { INTERRUPTED_RUN_MESSAGE } from "./run-records.ts";
import type { ConversationMessage, ConversationQueuedInput, ConversationSession } from "./types.ts";

/** A stored message is never running: after a restart nothing would end it. */
export function sanitizeConversationMessage(message: ConversationMessage): ConversationMessage {
  // Queued counts as running here: neither state has a run left to finish it once it is read back.
  // A message in another state is handed back as the same object, not a copy.
  if (message.status !== "running" && message.status !== "queued") return message;
  // The request is over with the run, so its id is not kept with the failed message.
  const { requestId: _request, ...kept } = message;
  return {
    ...kept,
    content: message.content === "" ? INTERRUPTED_RUN_MESSAGE : message.content,
    status: "failed",
    updatedAt: new Date().toISOString(),
  };
}

/**
 * Readies a whole session for storing: its messages go through the rule for interrupted runs, and
 * its settings and queued inputs are normalized once more.
 */
export function sanitizeConversationSession(session: ConversationSession): ConversationSession {
  // These three are taken out of the rest so that one that normalizes to nothing is missing from
  // the result instead of coming back with its old value.
  const { composerParamValues, toolPermissionPolicies, queuedInputs, ...kept } = session;
  return {
    ...kept,
    ...optional(
      "composerParamValues",
      normalizeConversationComposerParamValues(composerParamValues),
    ),
    ...optional(
      "toolPermissionPolicies",
      normalizeConversationToolPermissionPolicies(toolPermissionPolicies),
    ),
    messages: session.messages.map(sanitizeConversationMessage),
    ...optional(
      "queuedInputs",
      queuedInputs?.map(normalizeConversationQueuedInput).filter((input) => !!input),
    ),
  };
}

/** A stored message; undefined for anything that is none. */
export function normalizeConversationMessage(value: unknown): ConversationMessage | undefined {
  // An id is the one thing a message can't do without. An id of 1, being no string, makes the
  // whole value unreadable.
  if (!isRecord(value) || typeof value.id !== "string") return undefined;
  const { id, items, tokenUsage } = value;
  // A role other than "user" is read as "assistant", so an unknown one does not cost the message.
  return definedFields<ConversationMessage>({
    id,
    role: value.role === "user" ? "user" : "assistant",
    ...readMessageFields(value, normalizeWorkflowFileReferences),
    items: Array.isArray(items) ? items : undefined,
    createdAt: normalizeIsoString(value.createdAt),
    updatedAt: normalizeIsoString(value.updatedAt),
    tokenUsage: tokenUsage as ConversationMessage["tokenUsage"],
  });
}

/**
 * Undefined for a value that is no queued input; sanitizeConversationSession filters those out of
 * the list.
 */
export function normalizeConversationQueuedInput(
  value: unknown,
): ConversationQueuedInput | undefined {
  return readQueuedInput(value, normalizeWorkflowFileReferences);
}

/** A member that is left out when it has no value. */
function optional<Name extends string, Value>(
  name: Name,
  value: Value | undefined,
): { [name in Name]?: Value } {
  // The cast is needed because TypeScript widens a computed key of a generic name to any string.
  return value === undefined ? {} : ({ [name]: value } as { [name in Name]: Value });
}
