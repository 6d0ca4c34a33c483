/** Creates, finds and changes conversations. */
import {
  normalizeConversationContextKey,
  readActiveConversationIdForContext,
  trimWorkflowConversationState,
} from "@orvanta/shared/conversations";
import { compareNewestFirst, createId, readCurrentTime } from "@orvanta/shared/records";
import {
  createConversationTitle,
  DEFAULT_CONVERSATION_TITLE,
  isBlankConversationTitle,
} from "./titles.ts";
import type {
  ConversationMessage,
  ConversationSession,
  WorkflowConversations,
  WorkflowConversationState,
} from "./types.ts";

/**
 * Makes a session that belongs to no state yet; ensureWorkflowConversationState is what adds it to
 * one. The context key is normalized before it is kept.
 */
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

/** Whether a run answers in it, or waits for the user. */
export function isConversationSessionRunning(session: ConversationSession): boolean {
  // Either sign is enough: a message may still be running although the session has no active
  // request.
  return (
    session.activeRequestId !== undefined ||
    session.messages.some(({ status }) => status === "running")
  );
}

/** The order of lists, in which a conversation keeps its place while it goes on. */
export function compareConversationSessionsByCreatedAtDesc(
  left: ConversationSession,
  right: ConversationSession,
): number {
  // A later criterion counts only when the earlier ones tie. An update therefore does not move a
  // conversation past one created at another time, and the id settles full ties so that the order
  // stays the same between renderings.
  return (
    compareNewestFirst(left.createdAt, right.createdAt) ||
    compareNewestFirst(left.updatedAt, right.updatedAt) ||
    left.conversationId.localeCompare(right.conversationId)
  );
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

/** A blank conversation is used again instead of making another one. */
export function findReusableBlankConversationSession(
  sessions: ConversationSession[],
  contextKey = "",
): ConversationSession | undefined {
  // A conversation without messages may already have a request or run under way, so both markers
  // must be absent too before it is handed out again.
  return sessions.find(
    (session) =>
      isInContext(session, contextKey) &&
      isBlank(session) &&
      !session.activeRequestId &&
      !session.activeRunId,
  );
}

/** Whether nobody has written anything in it, nor named it. */
function isBlank({ messages, title }: ConversationSession): boolean {
  return messages.length === 0 && isBlankConversationTitle(title);
}

/**
 * Normalizes both sides, so that a key matches in whichever written form the caller or the session
 * has it.
 */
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

/**
 * Keeps the order of the state, which decides what findConversationOfContext falls back to.
 */
export function listConversationsOfContext(
  { sessions }: WorkflowConversationState,
  contextKey: string,
): ConversationSession[] {
  return sessions.filter((session) => isInContext(session, contextKey));
}

/** The current conversation of a context, else its first one. */
export function findConversationOfContext(
  state: WorkflowConversationState,
  contextKey: string,
): ConversationSession | undefined {
  // The id is looked up among this context's sessions alone. If it names a session of another
  // context, or one that is gone, the first of this context is taken; without sessions the result
  // is undefined.
  return resolveActiveConversationSession(
    listConversationsOfContext(state, contextKey),
    readActiveConversationIdForContext(state, contextKey),
  );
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
  // An unknown workflow starts from an empty state, which the returned conversations then contain.
  const state = conversations[workflowId] ?? { sessions: [] };
  const current = findConversationOfContext(state, contextKey);
  // Passing undefined lets the default creation time apply.
  const session = current ?? createConversationSession(undefined, contextKey);
  const { conversationId } = session;
  // The workflow's current id and the context's own are set together, so both point to the
  // returned session. A new session goes to the end of the list. This state is not trimmed here,
  // unlike those of the update functions below.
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

/**
 * Runs the update on the workflow's state, or on an empty one if there is none, and trims what
 * comes back. The update itself can therefore use changeSession, which leaves trimming to its
 * caller.
 */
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
  // The trimmed variant of changeSession, for callers that keep the state as it is returned.
  return trimWorkflowConversationState(changeSession(state, conversationId, update));
}

/** For a state that is trimmed afterwards. */
export function changeSession(
  state: WorkflowConversationState,
  conversationId: string,
  change: (session: ConversationSession) => ConversationSession,
): WorkflowConversationState {
  // An active id that is already set stays, so a change to a conversation in the background does
  // not bring it to the front. If no session has the given id, the sessions remain as they were.
  return {
    ...state,
    activeConversationId: state.activeConversationId ?? conversationId,
    sessions: state.sessions.map((session) =>
      session.conversationId === conversationId ? change(session) : session,
    ),
  };
}

/** The first words name a conversation that nobody has named: it may begin with a picture alone. */
export function appendConversationMessages(
  session: ConversationSession,
  messages: ConversationMessage[],
): ConversationSession {
  // Judged by the title before the new messages are added. A locked title stays even if it is
  // blank.
  const isNamedByMessage = isBlankConversationTitle(session.title) && !session.titleLocked;
  // Takes the first user message among the new ones; without one, the present title goes through.
  // A picture alone has the text "", which ?? does not replace, so the title is then made from
  // empty text, and a later message can still name the conversation if that title counts as blank.
  const text = messages.find(({ role }) => role === "user")?.content ?? session.title;
  return {
    ...session,
    title: isNamedByMessage ? createConversationTitle(text) : session.title,
    updatedAt: readCurrentTime(),
    messages: [...session.messages, ...messages],
  };
}
