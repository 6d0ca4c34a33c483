/** As much of a conversation as decides whether it is kept. */
export interface KeptSession {
  conversationId: string;
  contextKey: string;
  updatedAt: string;
  messages: unknown[];
  queuedInputs?: unknown[];
  /** While a run answers, or waits for the user. */
  activeRequestId?: string;
}

export interface ConversationsOfWorkflow<Session> {
  activeConversationId?: string;
  /** The active session of each context key. */
  activeConversationIds?: Record<string, string>;
  sessions: Session[];
}

export function normalizeConversationContextKey(value: unknown): string {
  return typeof value === "string" ? value.trim() : "";
}

/** The id may be that of a session that is gone. */
export function readActiveConversationIdForContext(
  state: ConversationsOfWorkflow<KeptSession> | undefined,
  contextKey: unknown,
): string | undefined {
  if (!state) return undefined;
  const key = normalizeConversationContextKey(contextKey);
  const { activeConversationId, activeConversationIds = {}, sessions } = state;
  if (Object.hasOwn(activeConversationIds, key)) return activeConversationIds[key];
  const active = sessions.find(({ conversationId }) => conversationId === activeConversationId);
  return active && normalizeConversationContextKey(active.contextKey) === key
    ? activeConversationId
    : undefined;
}
