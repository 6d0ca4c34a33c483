/** Reads conversations that come from storage: what is malformed is repaired or left out. */
import {
  compareByUpdate,
  keepValid,
  normalizeConversationComposerParamValues,
  normalizeConversationContextKey,
  normalizeConversationToolPermissionPolicies,
  readFileReference as normalizeWorkflowFileReference,
  readFileReferences,
  readMessageFields,
  readQueuedInput,
  trimWorkflowConversationState,
} from "@orvanta/shared/conversations";
import { isRecord, readFilledString } from "@orvanta/shared/json";
import { normalizeOutputItems } from "../output/index.ts";
import { createId, normalizeIsoString } from "@orvanta/shared/records";
import { normalizeTokenUsageAggregate } from "../runs/index.ts";
import { sanitizeStoredConversationMessage } from "@orvanta/shared/live-runs";
import { DEFAULT_CONVERSATION_TITLE } from "./titles.ts";
import type {
  ConversationMessage,
  ConversationQueuedInput,
  ConversationSession,
  WorkflowConversations,
  WorkflowFileReference,
} from "./types.ts";

/**
 * Rebuilds the stored value from the bottom up: messages, then sessions, then the state of a
 * workflow. A value that is no record gives an empty result, and a workflow without a readable
 * session gets no entry, so a state that comes out of here has at least one session going into the
 * trim.
 */
export function normalizeWorkflowConversations(value: unknown): WorkflowConversations {
  if (!isRecord(value)) return {};
  const conversations: WorkflowConversations = {};
  for (const [workflowId, state] of Object.entries(value)) {
    if (!isRecord(state) || !Array.isArray(state.sessions)) continue;
    // Sorting comes before the choice of the active conversation, because the first session in
    // this order is the fallback below.
    const sessions = keepValid(state.sessions, normalizeConversationSession).sort(compareByUpdate);
    if (sessions.length === 0) continue;
    // The stored id may name a session that was just rejected. With sessions a and b kept and a
    // stored id of c, nothing is found and the first in order becomes active.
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
  // Messages that are no list count as none, so such a session survives empty instead of being
  // rejected.
  const stored = Array.isArray(value.messages) ? value.messages : [];
  const messages = keepValid(stored, normalizeConversationMessage);
  // The lengths tell whether something was dropped: five stored and four valid gives 4 < 5, and
  // the caller's keepValid then leaves out the session.
  if (messages.length < stored.length) return undefined;

  const { conversationId, title, queuedInputs } = value;
  // Built field by field, so whatever is not named here is lost, including activeRequestId and
  // activeRunId: a conversation that was just read waits for no request. An unreadable queued
  // input, unlike a message, is dropped alone.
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

/**
 * Returning undefined here costs the whole session, so this rejects little: an unknown role, or an
 * assistant's text without items. A missing id is replaced by a new one.
 */
export function normalizeConversationMessage(value: unknown): ConversationMessage | undefined {
  if (!isRecord(value) || (value.role !== "user" && value.role !== "assistant")) return undefined;
  const { id, role } = value;
  const message = readMessageFields(value, normalizeWorkflowFileReferences);
  const items = normalizeOutputItems(value.items);
  // What an assistant says stands in its items.
  if (role === "assistant" && message.content.trim() !== "" && !items) return undefined;
  return sanitizeStoredConversationMessage({
    id: typeof id === "string" ? id : createId("msg"),
    role,
    ...message,
    items,
    ...normalizeTimes(value),
    tokenUsage: normalizeTokenUsageAggregate(value.tokenUsage),
  });
}

/**
 * Also used by stored-form.ts when saving, so a queue is held to the same form on its way out and
 * back in.
 */
export function normalizeConversationQueuedInput(
  value: unknown,
): ConversationQueuedInput | undefined {
  return readQueuedInput(value, normalizeWorkflowFileReferences);
}

/**
 * Keys are normalized after blank ids are filtered out; if two stored keys become the same one,
 * the later entry wins. An id is not matched with the sessions here, since
 * findConversationOfContext falls back to the context's first session.
 */
function normalizeActiveConversationIds(value: unknown): Record<string, string> | undefined {
  if (!isRecord(value)) return undefined;
  const ids = Object.entries(value).filter(
    (entry): entry is [string, string] => typeof entry[1] === "string" && entry[1].trim() !== "",
  );
  return nonEmpty(
    Object.fromEntries(ids.map(([key, id]) => [normalizeConversationContextKey(key), id])),
  );
}

function normalizeWorkflowFileReferences(value: unknown): WorkflowFileReference[] | undefined {
  return readFileReferences(value, normalizeWorkflowFileReference);
}

/**
 * createdAt is read first because the reading of updatedAt takes it as its second argument.
 */
function normalizeTimes(value: Record<string, unknown>) {
  const createdAt = normalizeIsoString(value.createdAt);
  return { createdAt, updatedAt: normalizeIsoString(value.updatedAt, createdAt) };
}

function nonEmpty<T extends object>(record: T): T | undefined {
  return Object.keys(record).length > 0 ? record : undefined;
}
