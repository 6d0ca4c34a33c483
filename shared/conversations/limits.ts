/** How much is kept of conversations; applied after every change, and whenever they are read or stored. */
import { compareNewestFirst } from "@orvanta/shared/records";
import {
  normalizeConversationContextKey,
  readActiveConversationIdForContext,
  type ConversationsOfWorkflow,
  type KeptSession,
} from "./contexts.ts";

export const MAX_CONVERSATION_SESSIONS_PER_WORKFLOW = 500;
export const MAX_CONVERSATION_MESSAGES_PER_SESSION = 2000;
export const MAX_QUEUED_INPUTS_PER_SESSION = 24;

/** Keeps the newest sessions and those in which a run answers, and exactly one current session for each context that has any. */
export function trimWorkflowConversationState<Session extends KeptSession>(
  state: ConversationsOfWorkflow<Session>,
): ConversationsOfWorkflow<Session> {
  const sessions = state.sessions
    .map(trimSession)
    .sort(compareByUpdate)
    .filter(
      ({ activeRequestId }, place) =>
        place < MAX_CONVERSATION_SESSIONS_PER_WORKFLOW || activeRequestId !== undefined,
    );

  const isKept = (id?: string) => sessions.some(({ conversationId }) => conversationId === id);
  const activeConversationId =
    [state.activeConversationId, readActiveConversationIdForContext(state, "")].find(isKept) ??
    sessions[0]?.conversationId;

  const trimmed = { ...state, activeConversationId, sessions };
  const contexts = Map.groupBy(sessions, ({ contextKey }) => contextKey);
  const activeConversationIds = Object.fromEntries(
    Array.from(contexts, ([contextKey, members]) => {
      const activeId = readActiveConversationIdForContext(trimmed, contextKey);
      const active = members.find(({ conversationId }) => conversationId === activeId);
      return [contextKey, (active ?? members[0]!).conversationId];
    }),
  );
  return { activeConversationId, activeConversationIds, sessions };
}

export function compareByUpdate(left: KeptSession, right: KeptSession): number {
  return compareNewestFirst(left.updatedAt, right.updatedAt);
}

/** A session within the limits stays the same object, so that views of it need not change. */
function trimSession<Session extends KeptSession>(session: Session): Session {
  const { messages, queuedInputs } = session;
  const contextKey = normalizeConversationContextKey(session.contextKey);
  const isWithinLimits =
    contextKey === session.contextKey &&
    messages.length <= MAX_CONVERSATION_MESSAGES_PER_SESSION &&
    (queuedInputs?.length ?? 0) <= MAX_QUEUED_INPUTS_PER_SESSION;
  if (isWithinLimits) return session;
  return {
    ...session,
    contextKey,
    messages: messages.slice(-MAX_CONVERSATION_MESSAGES_PER_SESSION),
    queuedInputs: queuedInputs?.slice(0, MAX_QUEUED_INPUTS_PER_SESSION),
  };
}
