/**
 * One turn of a conversation: a message, and the run that answers it. Everything that the run brings
 * lands in the assistant message that carries the request's id, while the request is active.
 */
import {
  addAnswerOutput,
  completeAnswer,
  failAnswer,
  type AnswerEnd,
  type ConversationOutput,
  type FailureOutput,
} from "@orvanta/shared/live-runs";
import { createId, readCurrentTime } from "@orvanta/shared/records";
import { trimWrittenText } from "../params/index.ts";
import { markOpenAnswer } from "./requests.ts";
import { changeSession, updateWorkflowConversationState } from "./sessions.ts";
import type {
  ConversationMessage,
  ConversationSession,
  WorkflowConversations,
  WorkflowFileReference,
} from "./types.ts";

interface Turn {
  conversations: WorkflowConversations;
  workflowId: string;
  conversationId: string;
}

/** What a run tells, and of which request. */
interface RunNews extends Turn {
  requestId: string;
  runId?: string;
  updatedAt: string;
}

/** The two messages that a submission appends. */
export function createConversationTurnMessages({
  requestId,
  messageText,
  attachments,
  now = readCurrentTime(),
}: {
  requestId: string;
  messageText: string;
  attachments?: WorkflowFileReference[];
  now?: string;
}): ConversationMessage[] {
  const times = { createdAt: now, updatedAt: now, requestId };
  const content = trimWrittenText(messageText);
  return [
    { id: createId("msg"), role: "user", content, status: "success", attachments, ...times },
    // With an empty list the message can be read again, should the application end before any output.
    { id: createId("msg"), role: "assistant", content: "", items: [], status: "running", ...times },
  ];
}

function updateConversationAssistantMessage(
  session: ConversationSession,
  requestId: string,
  update: (message: ConversationMessage) => ConversationMessage,
): ConversationSession {
  return {
    ...session,
    updatedAt: readCurrentTime(),
    messages: session.messages.map((message) =>
      isAssistantMessage(message, requestId) ? update(message) : message,
    ),
  };
}

function isAssistantMessage(message: ConversationMessage, requestId: string | undefined): boolean {
  return requestId !== undefined && message.role === "assistant" && message.requestId === requestId;
}

function updateSession(
  { conversations, workflowId, conversationId }: Turn,
  update: (session: ConversationSession) => ConversationSession,
): WorkflowConversations {
  return updateWorkflowConversationState(conversations, workflowId, (state) =>
    changeSession(state, conversationId, update),
  );
}

export function syncConversationRunId({
  requestId,
  runId,
  updatedAt,
  ...turn
}: RunNews): WorkflowConversations {
  return updateSession(turn, (session) => ({
    ...session,
    activeRunId: runId ?? session.activeRunId,
    updatedAt,
    messages: markRunning(session.messages, requestId, runId, updatedAt),
  }));
}

function markRunning(
  messages: ConversationMessage[],
  requestId: string,
  runId: string | undefined,
  updatedAt: string,
): ConversationMessage[] {
  return messages.map((message) => {
    if (message.requestId !== requestId) return message;
    const status = message.role === "assistant" ? "running" : message.status;
    return { ...message, status, runId: runId ?? message.runId, updatedAt };
  });
}

/** Output that comes after the message was failed or cancelled is left out. */
export function appendConversationAssistantOutput({
  requestId,
  runId,
  updatedAt,
  conversations,
  workflowId,
  conversationId,
  ...output
}: RunNews & ConversationOutput): WorkflowConversations {
  return updateSession({ conversations, workflowId, conversationId }, (session) =>
    updateConversationAssistantMessage(session, requestId, (message) =>
      addAnswerOutput(message, output, { runId, updatedAt }),
    ),
  );
}

/**
 * Goes on with an answer that the page has found under way, or waiting with a question. One that the user has
 * stopped stays stopped, though its run may still be ending: a stored message has a request only at its end.
 */
export function resumeConversationAnswer({
  message,
  ...turn
}: Turn & { message: ConversationMessage }): WorkflowConversations {
  return updateSession(turn, (session) => {
    const stored = session.messages.find(({ id }) => id === message.id);
    if (!stored || stored.requestId) return session;
    return {
      ...session,
      activeRequestId: message.requestId,
      activeRunId: message.runId,
      // What waits behind it follows as if the page had never gone.
      queuedInputReady: true,
      messages: session.messages.map((other) => (other === stored ? message : other)),
    };
  });
}

/** The title that the workflow gives; one that the user chose stays. */
export function applyConversationTitleUpdate({
  title = "",
  updatedAt,
  ...turn
}: Turn & { title?: string; updatedAt: string }): WorkflowConversations {
  if (title.trim() === "") return turn.conversations;
  return updateSession(turn, (session) =>
    session.titleLocked ? session : { ...session, title: title.trim(), updatedAt },
  );
}

interface FinishedRequest {
  conversations: WorkflowConversations;
  workflowId: string;
  /** The conversation that the run was started in, and the one that its report names. */
  requestedConversationId: string;
  resolvedConversationId?: string;
  requestId?: string;
  updatedAt: string;
}

/**
 * The session takes the id that the report names, and stays the current one if it was. An id that
 * another session has is not taken: two of one id can't be stored.
 */
function updateRequestedSession(
  request: FinishedRequest,
  update: (session: ConversationSession) => ConversationSession,
): WorkflowConversations {
  const { conversations, workflowId, requestedConversationId: requestedId } = request;
  const { resolvedConversationId: resolvedId } = request;
  return updateWorkflowConversationState(conversations, workflowId, (state) => {
    const ids = new Set(state.sessions.map((session) => session.conversationId));
    if (!ids.has(requestedId)) return state;
    const conversationId = resolvedId && !ids.has(resolvedId) ? resolvedId : requestedId;
    return {
      ...state,
      activeConversationId:
        state.activeConversationId === requestedId ? conversationId : state.activeConversationId,
      sessions: state.sessions.map((session) =>
        session.conversationId === requestedId ? { ...update(session), conversationId } : session,
      ),
    };
  });
}

/** The run waits with a question; its message stays open until the user has answered. */
export function syncWaitingConversationRun(
  request: FinishedRequest & { runId: string },
): WorkflowConversations {
  const { requestId, runId, updatedAt } = request;
  return updateRequestedSession(request, (session) => ({
    ...session,
    activeRequestId: requestId ?? session.activeRequestId,
    activeRunId: runId,
    updatedAt,
    messages: requestId
      ? markRunning(session.messages, requestId, runId, updatedAt)
      : session.messages,
  }));
}

interface QueueHold {
  /** What waits stays until the user sends something: it would only fail in the same way. */
  holdsQueue?: boolean;
}

interface CompletedConversationRun extends FinishedRequest, AnswerEnd, QueueHold {
  conversationTitle?: string;
}

export function syncCompletedConversationRun(run: CompletedConversationRun): WorkflowConversations {
  const { requestId, conversationTitle, holdsQueue } = run;
  return updateRequestedSession(run, (session) => ({
    ...session,
    queuedInputReady: holdsQueue ? false : session.queuedInputReady,
    title: session.titleLocked ? session.title : (conversationTitle ?? session.title),
    ...releaseRequest(session, requestId),
    updatedAt: readCurrentTime(),
    messages: session.messages.map((message) =>
      isAssistantMessage(message, requestId) ? completeAnswer(message, run) : message,
    ),
  }));
}

/** A request clears only its own marks: a newer one may be in flight in the same conversation. */
function releaseRequest(
  session: ConversationSession,
  requestId: string | undefined,
): Partial<ConversationSession> {
  const isOwner = requestId !== undefined && session.activeRequestId === requestId;
  return isOwner
    ? markOpenAnswer(session.messages.filter((message) => message.requestId !== requestId))
    : {};
}

export function failConversationRun({
  requestId,
  runId,
  updatedAt,
  conversations,
  workflowId,
  conversationId,
  holdsQueue,
  ...failure
}: RunNews & FailureOutput & QueueHold): WorkflowConversations {
  return updateSession({ conversations, workflowId, conversationId }, (session) => ({
    ...updateConversationAssistantMessage(session, requestId, (message) =>
      failAnswer(message, failure, { runId, updatedAt }),
    ),
    ...releaseRequest(session, requestId),
    queuedInputReady: holdsQueue ? false : session.queuedInputReady,
  }));
}
