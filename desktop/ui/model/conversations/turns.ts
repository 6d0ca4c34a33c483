/**
 * One turn of a conversation: a message, and the run that answers it. Everything that the run brings
 * lands in the assistant message that carries the request's id, while the request is active.
 */
import {
  appendFailureOutputItem,
  appendRuntimeOutputItems,
  applyOutputItemChunk,
  finalizeRunningOutputItems,
  hasGeneratedId,
  mergeOutputItems,
  type FailureOutput,
  type WorkflowOutputItem,
  type WorkflowOutputItemChunk,
} from "../output/index.ts";
import { createId, readCurrentTime } from "../records/index.ts";
import type { TokenUsageAggregate } from "../runs/index.ts";
import { changeSession, updateWorkflowConversationState } from "./sessions.ts";
import type {
  ConversationMessage,
  ConversationMessageStatus,
  ConversationSession,
  WorkflowConversations,
  WorkflowFileReference,
} from "./types.ts";

interface Turn {
  conversations: WorkflowConversations;
  workflowId: string;
  conversationId: string;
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
  const content = messageText.trim();
  return [
    { id: createId("msg"), role: "user", content, status: "success", attachments, ...times },
    // With an empty list the message can be read again, should the application end before any output.
    { id: createId("msg"), role: "assistant", content: "", items: [], status: "running", ...times },
  ];
}

export function updateConversationAssistantMessage(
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
}: Turn & { requestId: string; runId?: string; updatedAt: string }): WorkflowConversations {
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

/** One piece of output: finished items, a chunk of one item, or text. */
export interface ConversationOutput {
  items?: WorkflowOutputItem[];
  itemChunk?: WorkflowOutputItemChunk;
  content?: string;
  /** Without it, `items` replace all that the message holds. */
  append?: boolean;
  /** Whether text begins a new line. */
  separate?: boolean;
  /** The execution that streams the text; its text stays together. */
  executionId?: string;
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
}: Turn &
  ConversationOutput & {
    requestId: string;
    runId?: string;
    updatedAt: string;
  }): WorkflowConversations {
  return updateSession({ conversations, workflowId, conversationId }, (session) =>
    updateConversationAssistantMessage(session, requestId, (message) =>
      message.status === "running"
        ? {
            ...message,
            content: "",
            items: addOutput(message.items ?? [], output),
            runId: runId ?? message.runId,
            updatedAt,
          }
        : message,
    ),
  );
}

function addOutput(current: WorkflowOutputItem[], output: ConversationOutput) {
  const { items, itemChunk, content = "", append = false, separate = false, executionId } = output;
  if (items) return mergeOutputItems(current, items, append);
  if (itemChunk) return applyOutputItemChunk(current, itemChunk);
  return appendRuntimeOutputItems(current, content, separate, executionId);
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

export interface CompletedConversationRun extends FinishedRequest {
  items: WorkflowOutputItem[];
  status: ConversationMessageStatus;
  /** Absent when the request failed before there was a run. */
  runId?: string;
  conversationTitle?: string;
  tokenUsage?: TokenUsageAggregate;
}

export function syncCompletedConversationRun(run: CompletedConversationRun): WorkflowConversations {
  const { requestId, status, runId, tokenUsage, updatedAt, conversationTitle } = run;
  return updateRequestedSession(run, (session) => ({
    ...session,
    title: session.titleLocked ? session.title : (conversationTitle ?? session.title),
    ...releaseRequest(session, requestId),
    updatedAt: readCurrentTime(),
    messages: session.messages.map((message) =>
      isAssistantMessage(message, requestId)
        ? {
            ...message,
            content: "",
            items: mergeFinalItems(message.items, run),
            status,
            runId: runId ?? message.runId,
            tokenUsage: tokenUsage ?? message.tokenUsage,
            updatedAt,
          }
        : message,
    ),
  }));
}

/**
 * A run's report gives each item that has no id of its own another one than its events did. Those take
 * each other's places in turn, else the user would read the answer twice.
 */
function mergeFinalItems(
  current: WorkflowOutputItem[] = [],
  { items, runId }: CompletedConversationRun,
): WorkflowOutputItem[] {
  if (items.length === 0 || !runId) return mergeOutputItems(current, items, true);
  const withoutCounterpart = (list: WorkflowOutputItem[], others: WorkflowOutputItem[]) => {
    const ids = new Set(others.map(({ id }) => id));
    return list.filter((item) => hasGeneratedId(item) && !ids.has(item.id));
  };
  const streamed = new Set(withoutCounterpart(current, items));
  const reported = withoutCounterpart(items, current);
  const renamed = current.flatMap((item) => (streamed.has(item) ? (reported.shift() ?? []) : item));
  return mergeOutputItems(renamed, items, true);
}

/** A request clears only its own marks: a newer one may be in flight in the same conversation. */
function releaseRequest(
  session: ConversationSession,
  requestId: string | undefined,
): Partial<ConversationSession> {
  const isOwner = requestId !== undefined && session.activeRequestId === requestId;
  return isOwner ? { activeRequestId: undefined, activeRunId: undefined } : {};
}

export function failConversationRun({
  requestId,
  runId,
  updatedAt,
  conversations,
  workflowId,
  conversationId,
  ...failure
}: Turn &
  FailureOutput & {
    requestId: string;
    runId?: string;
    updatedAt: string;
  }): WorkflowConversations {
  return updateSession({ conversations, workflowId, conversationId }, (session) => ({
    ...updateConversationAssistantMessage(session, requestId, (message) => ({
      ...message,
      content: "",
      items: appendFailureOutputItem(finalizeRunningOutputItems(message.items ?? []), {
        ...failure,
        status: failure.status ?? "failed",
      }),
      status: "failed",
      runId: runId ?? message.runId,
      updatedAt,
    })),
    ...releaseRequest(session, requestId),
  }));
}
