/** Reads conversations that come from storage: what is malformed is repaired or left out. */
import {
  compareByUpdate,
  normalizeConversationComposerParamValues,
  normalizeConversationContextKey,
  normalizeConversationToolPermissionPolicies,
  trimWorkflowConversationState,
} from "@orvanta/shared/conversations";
import { isRecord, readFilledString, readRawString } from "@orvanta/shared/json";
import { normalizeOutputItems } from "../output/index.ts";
import { normalizeFileParamReference } from "../params/index.ts";
import { createId, normalizeIsoString } from "@orvanta/shared/records";
import { normalizeTokenUsageAggregate } from "../runs/index.ts";
import { sanitizeStoredConversationMessage } from "@orvanta/shared/live-runs";
import { DEFAULT_CONVERSATION_TITLE } from "./titles.ts";
import type {
  ConversationMessage,
  ConversationMessageStatus,
  ConversationQueuedInput,
  ConversationSession,
  WorkflowConversations,
  WorkflowFileReference,
} from "./types.ts";

export function normalizeWorkflowConversations(value: unknown): WorkflowConversations {
  if (!isRecord(value)) return {};
  const conversations: WorkflowConversations = {};
  for (const [workflowId, state] of Object.entries(value)) {
    if (!isRecord(state) || !Array.isArray(state.sessions)) continue;
    const sessions = keepValid(state.sessions, normalizeConversationSession).sort(compareByUpdate);
    if (sessions.length === 0) continue;
    const active = sessions.find(
      (session) => session.conversationId === state.activeConversationId,
    );
    conversations[workflowId] = trimWorkflowConversationState({
      activeConversationId: (active ?? sessions[0]!).conversationId,
      activeConversationIds: normalizeActiveConversationIds(state.activeConversationIds),
      sessions,
    });
  }
  return conversations;
}

/** One bad message rejects the session: a conversation with a gap would mislead its reader. */
function normalizeConversationSession(value: unknown): ConversationSession | undefined {
  if (!isRecord(value) || typeof value.conversationId !== "string") return undefined;
  const stored = Array.isArray(value.messages) ? value.messages : [];
  const messages = keepValid(stored, normalizeConversationMessage);
  if (messages.length < stored.length) return undefined;

  const { conversationId, title, queuedInputs } = value;
  return {
    conversationId,
    contextKey: normalizeConversationContextKey(value.contextKey),
    title: readFilledString(title) ?? DEFAULT_CONVERSATION_TITLE,
    titleLocked: value.titleLocked === true,
    ...normalizeTimes(value),
    messages,
    queuedInputs: Array.isArray(queuedInputs)
      ? keepValid(queuedInputs, normalizeConversationQueuedInput)
      : undefined,
    queuedInputReady: value.queuedInputReady === true,
    // Conversations that were stored earlier have the older name.
    composerParamValues: normalizeConversationComposerParamValues(
      value.composerParamValues ?? value.quickParamValues,
    ),
    toolPermissionPolicies: normalizeConversationToolPermissionPolicies(
      value.toolPermissionPolicies,
    ),
  };
}

export function normalizeConversationMessage(value: unknown): ConversationMessage | undefined {
  if (!isRecord(value) || (value.role !== "user" && value.role !== "assistant")) return undefined;
  const { id, role, runId, requestId } = value;
  const content = typeof value.content === "string" ? value.content : "";
  const items = normalizeOutputItems(value.items);
  // What an assistant says stands in its items.
  if (role === "assistant" && content.trim() !== "" && !items) return undefined;
  return sanitizeStoredConversationMessage({
    id: typeof id === "string" ? id : createId("msg"),
    role,
    content,
    items,
    status: normalizeConversationMessageStatus(value.status),
    ...normalizeTimes(value),
    runId: readRawString(runId),
    requestId: readRawString(requestId),
    attachments: normalizeWorkflowFileReferences(value.attachments),
    tokenUsage: normalizeTokenUsageAggregate(value.tokenUsage),
  });
}

const MESSAGE_STATUSES: unknown[] = [
  "queued",
  "running",
  "success",
  "failed",
] satisfies ConversationMessageStatus[];

function normalizeConversationMessageStatus(value: unknown): ConversationMessageStatus {
  return MESSAGE_STATUSES.includes(value) ? (value as ConversationMessageStatus) : "success";
}

export function normalizeConversationQueuedInput(
  value: unknown,
): ConversationQueuedInput | undefined {
  if (!isRecord(value) || typeof value.id !== "string") return undefined;
  const { id, args, messageText } = value;
  return {
    id,
    args: Array.isArray(args) ? args.map(String) : [],
    messageText: typeof messageText === "string" ? messageText : "",
    attachments: normalizeWorkflowFileReferences(value.attachments),
    ...normalizeTimes(value),
  };
}

function normalizeActiveConversationIds(value: unknown): Record<string, string> | undefined {
  if (!isRecord(value)) return undefined;
  const ids = Object.entries(value).filter(
    (entry): entry is [string, string] => typeof entry[1] === "string" && entry[1].trim() !== "",
  );
  return nonEmpty(
    Object.fromEntries(ids.map(([key, id]) => [normalizeConversationContextKey(key), id])),
  );
}

export function normalizeWorkflowFileReference(value: unknown): WorkflowFileReference | undefined {
  if (!isRecord(value)) return undefined;
  return normalizeFileParamReference({
    ...value,
    storage: value.storage === "server" ? "server" : "local",
    createdAt: normalizeIsoString(value.createdAt),
  });
}

export function normalizeWorkflowFileReferences(
  value: unknown,
): WorkflowFileReference[] | undefined {
  const references = Array.isArray(value) ? keepValid(value, normalizeWorkflowFileReference) : [];
  return references.length > 0 ? references : undefined;
}

function normalizeTimes(value: Record<string, unknown>) {
  const createdAt = normalizeIsoString(value.createdAt);
  return { createdAt, updatedAt: normalizeIsoString(value.updatedAt, createdAt) };
}

export function keepValid<T>(values: unknown[], normalize: (value: unknown) => T | undefined): T[] {
  return values.map((value) => normalize(value)).filter((item) => item !== undefined);
}

function nonEmpty<T extends object>(record: T): T | undefined {
  return Object.keys(record).length > 0 ? record : undefined;
}
