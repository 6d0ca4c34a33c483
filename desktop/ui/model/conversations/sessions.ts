/** Creates, finds and changes conversations. */
import { createId, readCurrentTime } from "@orvanta/shared/records";
import { normalizeConversationContextKey, readActiveConversationIdForContext } from "./contexts.ts";
import { trimWorkflowConversationState } from "./limits.ts";
import { createConversationTitle, DEFAULT_CONVERSATION_TITLE } from "./titles.ts";
import type {
  ConversationMessage,
  ConversationSession,
  WorkflowConversations,
  WorkflowConversationState,
} from "./types.ts";

export function createConversationSession(
  createdAt = readCurrentTime(),
  contextKey = "",
): ConversationSession {
  return {
    conversationId: createId("conv"),
    contextKey: normalizeConversationContextKey(contextKey),
    title: DEFAULT_CONVERSATION_TITLE,
    titleLocked: false,
    createdAt,
    updatedAt: createdAt,
    messages: [],
    queuedInputs: [],
  };
}

export function findSession(
  conversations: WorkflowConversations,
  workflowId: string,
  conversationId: string,
): ConversationSession | undefined {
  return conversations[workflowId]?.sessions.find(
    (session) => session.conversationId === conversationId,
  );
}

/** An empty conversation is used again instead of making another one. */
export function findReusableBlankConversationSession(
  sessions: ConversationSession[],
  contextKey = "",
): ConversationSession | undefined {
  return sessions.find(
    (session) =>
      isInContext(session, contextKey) &&
      session.messages.length === 0 &&
      !session.activeRequestId &&
      !session.activeRunId,
  );
}

function isInContext(session: ConversationSession, contextKey: string): boolean {
  const key = normalizeConversationContextKey(contextKey);
  return normalizeConversationContextKey(session.contextKey) === key;
}

/** The conversation with the given id, else the first one. */
export function resolveActiveConversationSession(
  sessions: ConversationSession[],
  activeConversationId?: string,
): ConversationSession | undefined {
  return sessions.find((session) => session.conversationId === activeConversationId) ?? sessions[0];
}

/** Makes the context's conversation the current one; a context without any gets its first. */
export function ensureWorkflowConversationState(
  conversations: WorkflowConversations,
  workflowId: string,
  contextKey = "",
): {
  conversations: WorkflowConversations;
  workflowState: WorkflowConversationState;
  session: ConversationSession;
} {
  const state = conversations[workflowId] ?? { sessions: [] };
  const members = state.sessions.filter((session) => isInContext(session, contextKey));
  const current = resolveActiveConversationSession(
    members,
    readActiveConversationIdForContext(state, contextKey),
  );
  const session = current ?? createConversationSession(undefined, contextKey);
  const { conversationId } = session;
  const workflowState = {
    ...state,
    activeConversationId: conversationId,
    activeConversationIds: {
      ...state.activeConversationIds,
      [normalizeConversationContextKey(contextKey)]: conversationId,
    },
    sessions: current ? state.sessions : [...state.sessions, session],
  };
  return {
    conversations: { ...conversations, [workflowId]: workflowState },
    workflowState,
    session,
  };
}

export function updateWorkflowConversationState(
  conversations: WorkflowConversations,
  workflowId: string,
  update: (state: WorkflowConversationState) => WorkflowConversationState,
): WorkflowConversations {
  const state = update(conversations[workflowId] ?? { sessions: [] });
  return { ...conversations, [workflowId]: trimWorkflowConversationState(state) };
}

export function updateConversationSession(
  state: WorkflowConversationState,
  conversationId: string,
  update: (session: ConversationSession) => ConversationSession,
): WorkflowConversationState {
  return trimWorkflowConversationState(changeSession(state, conversationId, update));
}

/** For a state that is trimmed afterwards. */
export function changeSession(
  state: WorkflowConversationState,
  conversationId: string,
  change: (session: ConversationSession) => ConversationSession,
): WorkflowConversationState {
  return {
    ...state,
    activeConversationId: state.activeConversationId ?? conversationId,
    sessions: state.sessions.map((session) =>
      session.conversationId === conversationId ? change(session) : session,
    ),
  };
}

/** The first message names a conversation that nobody has named. */
export function appendConversationMessages(
  session: ConversationSession,
  messages: ConversationMessage[],
): ConversationSession {
  const isNamedByMessage = session.messages.length === 0 && !session.titleLocked;
  const text = messages.find(({ role }) => role === "user")?.content ?? session.title;
  return {
    ...session,
    title: isNamedByMessage ? createConversationTitle(text) : session.title,
    updatedAt: readCurrentTime(),
    messages: [...session.messages, ...messages],
  };
}
