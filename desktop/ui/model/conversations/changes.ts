import type { ConversationChanges } from "../../../host/store/types.ts";
import { sanitizeStoredConversationSession } from "./stored-form.ts";
import type {
  ConversationMessage,
  ConversationSession,
  WorkflowConversations,
  WorkflowConversationState,
} from "./types.ts";

/**
 * What the host must store to come from the conversations that it has to the present ones, by workflow id;
 * nothing when they are the same. Whatever has not changed is the same object in both. A workflow that is
 * absent has lost nothing: its project has another id now.
 */
export function findConversationChanges(
  saved: WorkflowConversations,
  current: WorkflowConversations,
): Record<string, ConversationChanges> | undefined {
  const changes = Object.entries(current).flatMap(([workflowId, state]) => {
    const known = saved[workflowId] ?? { sessions: [] };
    const changed = state === known ? undefined : findStateChanges(known, state);
    return changed ? [[workflowId, changed] as const] : [];
  });
  return changes.length > 0 ? Object.fromEntries(changes) : undefined;
}

function findStateChanges(
  known: WorkflowConversationState,
  { sessions, activeConversationIds = {} }: WorkflowConversationState,
): ConversationChanges | undefined {
  const knownSessions = new Set(known.sessions);
  const ids = new Set(sessions.map(({ conversationId }) => conversationId));
  const changed = sessions.filter((session) => !knownSessions.has(session));
  const removedConversationIds = known.sessions
    .map(({ conversationId }) => conversationId)
    .filter((id) => !ids.has(id));
  const hasTurned = Object.entries(activeConversationIds).some(
    ([contextKey, id]) => known.activeConversationIds?.[contextKey] !== id,
  );
  if (changed.length === 0 && removedConversationIds.length === 0 && !hasTurned) return undefined;
  return {
    sessions: changed.map(sanitizeStoredConversationSession),
    runningMessageIds: changed.flatMap(({ messages }) => messages.filter(isRunning).map(readId)),
    removedConversationIds,
    activeConversationIds,
  };
}

function isRunning({ status }: ConversationMessage): boolean {
  return status === "running" || status === "queued";
}

function readId({ id }: ConversationMessage): string {
  return id;
}

/** The stored conversations, with those that the page has begun before it could read them. */
export function addStoredConversations(
  stored: WorkflowConversations,
  current: WorkflowConversations,
): WorkflowConversations {
  const merged = { ...stored };
  for (const [workflowId, state] of Object.entries(current)) {
    const isOwn = ({ conversationId }: ConversationSession) =>
      state.sessions.some((session) => session.conversationId === conversationId);
    const others = (stored[workflowId]?.sessions ?? []).filter((session) => !isOwn(session));
    merged[workflowId] = {
      ...state,
      activeConversationIds: {
        ...stored[workflowId]?.activeConversationIds,
        ...state.activeConversationIds,
      },
      sessions: [...state.sessions, ...others],
    };
  }
  return merged;
}
