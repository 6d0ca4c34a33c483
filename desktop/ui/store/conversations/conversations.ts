/** The conversations of the selected project: each message starts a run that answers it. */
import {
  appendConversationMessages,
  createConversationQueuedInput,
  createConversationSession,
  createConversationTurnMessages,
  dequeueConversationInput,
  enqueueConversationInput,
  ensureWorkflowConversationState,
  failConversationRun,
  findReusableBlankConversationSession,
  hasRoomForQueuedInput,
  isConversationInputQueueEnabledForStructure,
  updateConversationSession,
  updateWorkflowConversationState,
  type ConversationSession,
  type WorkflowConversations,
  type WorkflowConversationState,
} from "../../model/conversations/index.ts";
import { createId, readCurrentTime } from "@orvanta/shared/records";
import { findRuntimeEventRunRecord } from "../../model/runs/index.ts";
import { finishConversationTurn } from "./conversation-turns.ts";
import { sendChanges, updateConversations } from "./stored-conversations.ts";
import { cancelWorkflowRun, createPendingRun, startRun } from "../runs/run.ts";
import { showError, useDesktopStore, type DesktopState } from "../record/index.ts";
import { cancelPendingUserInputRun } from "../runs/user-input.ts";

/**
 * Sends a message to the current conversation. While a run answers the one before, it waits for its
 * turn. False when too many wait already: nobody has taken the message.
 */
export function runConversation(args: string[], messageText: string): boolean {
  const {
    selectedWorkflow: workflowId,
    structure,
    workflowConversations,
  } = useDesktopStore.getState();
  const current = ensureWorkflowConversationState(workflowConversations, workflowId);
  const { conversationId, activeRequestId } = current.session;
  // A message waits only if a request is open and the project's structure has the queue enabled.
  // With the queue off it starts a turn at once, and that turn's request id replaces the open one.
  if (activeRequestId && isConversationInputQueueEnabledForStructure(structure)) {
    // This is checked before anything is changed, so a refused message leaves no trace in the
    // conversation and the caller can keep its text.
    if (!hasRoomForQueuedInput(current.session)) return false;
    const input = createConversationQueuedInput({ args, messageText });
    updateConversation(workflowId, conversationId, (session) => ({
      ...enqueueConversationInput(session, input),
      queuedInputReady: true,
    }));
    return true;
  }
  // The turn is given only ids and changes its session through the store. A session that was made
  // just now has to be in there before the turn starts.
  useDesktopStore.setState({ workflowConversations: current.conversations });
  // Nobody waits for the turn: true means that the message was taken, not that it was answered.
  void startConversationTurn(workflowId, conversationId, { args, messageText });
  return true;
}

/** Settles when the run has answered or waits for the user. A message that has waited leaves the queue. */
export async function startConversationTurn(
  workflowId: string,
  conversationId: string,
  { id = "", args, messageText }: { id?: string; args: string[]; messageText: string },
): Promise<void> {
  // This id ties the turn together: it goes into the messages, marks the session as busy and names
  // the request of the run, and cancelling finds the answer by it.
  const requestId = createId("req");
  const messages = createConversationTurnMessages({ requestId, messageText });
  // One update takes the message out of the queue, appends the new messages and marks the request
  // as active. In separate steps, a message could be seen twice or not at all, or a session with a
  // new message would look idle.
  updateConversation(workflowId, conversationId, (session) => ({
    ...appendConversationMessages(dequeueConversationInput(session, id).session, messages),
    activeRequestId: requestId,
    queuedInputReady: true,
  }));
  // The save is started before the run but not waited for, so a slow save doesn't hold up the
  // answer.
  void sendChanges();
  const request = { workflowId, requestId };
  const pending = createPendingRun(request, { args, conversationId });
  // The last message of the turn is the one that takes the answer, so its id goes along with the
  // run.
  const run = await startRun(request, pending, messages.at(-1)!.id);
  finishConversationTurn(request, conversationId, run);
}

/**
 * Narrows a change down from all conversations to those of the project and then to one session.
 * `update` is handed the session and returns the one to put in its place, so callers spread what
 * they are given and don't rely on a copy read earlier.
 */
export function updateConversation(
  workflowId: string,
  conversationId: string,
  update: (session: ConversationSession) => ConversationSession,
): void {
  updateConversations((conversations) =>
    updateWorkflowConversationState(conversations, workflowId, (state) =>
      updateConversationSession(state, conversationId, update),
    ),
  );
}

/** The answer counts as cancelled at once; what its run still brings is left out. */
export async function cancelConversationRun(session: ConversationSession): Promise<void> {
  const { conversationId, activeRequestId: requestId, activeRunId: runId } = session;
  // The session comes from the caller but its project from the selection, so the two have to
  // belong together.
  const state = useDesktopStore.getState();
  const workflowId = state.selectedWorkflow;
  if (!requestId) return;
  const run = findRuntimeEventRunRecord(state, workflowId, { runId, requestId });
  // A run that waits for the user is ended through its open question. This path leaves the
  // conversation as it is and shows a failure instead of passing it on.
  if (run?.status === "waiting_for_input" && run.pendingUserInput) {
    await cancelPendingUserInputRun(run.runId, run.pendingUserInput).catch(showError);
    return;
  }
  const end = { message: "user_cancelled", status: "aborted", updatedAt: readCurrentTime() };
  updateConversations((conversations) =>
    failConversationRun({ conversations, workflowId, conversationId, requestId, ...end }),
  );
  // The conversation is closed before the run is told to end. While no record of the run is known,
  // there is no run id to cancel by, and only the conversation changes.
  if (run) cancelWorkflowRun(run.runId);
}

/** Begins another conversation; one that is still empty is used again. */
export function createConversation(): void {
  updateSelectedProject((state) => {
    const blank = findReusableBlankConversationSession(state.sessions);
    return showSession(state, blank ?? createConversationSession());
  });
}

export function selectConversation(conversationId: string): void {
  updateSelectedProject((state) => {
    const session = state.sessions.find((other) => other.conversationId === conversationId);
    // An id that isn't in the list gives back the same state, so the conversation shown before
    // stays.
    return session ? showSession(state, session) : state;
  });
}

/** Removes a conversation with its messages. The newest of the others takes its place, or a new one. */
export function deleteConversation(conversationId: string): void {
  updateSelectedProject((state) => {
    const sessions = state.sessions.filter((other) => other.conversationId !== conversationId);
    // With [c, b, a], deleting c shows b. Deleting the only conversation leaves an empty list, and
    // a new session is made so that there is still one to show.
    return showSession({ ...state, sessions }, sessions[0] ?? createConversationSession());
  });
}

function updateSelectedProject(
  update: (state: WorkflowConversationState) => WorkflowConversationState,
): void {
  const { selectedWorkflow, selectedProjectSource } = useDesktopStore.getState();
  const change = (conversations: WorkflowConversations) =>
    updateWorkflowConversationState(conversations, selectedWorkflow, update);
  // Local conversations go through updateConversations, while those of a server are set in the
  // store directly. Both get the change as a function, which works on the conversations it is
  // handed.
  if (selectedProjectSource === "local") return updateConversations(change);
  useDesktopStore.setState(({ serverConversations }) => ({
    serverConversations: change(serverConversations),
  }));
}

/** The conversations of the side on which the open project is looked at. */
export function readOpenConversations(
  state: Pick<
    DesktopState,
    "selectedProjectSource" | "workflowConversations" | "serverConversations"
  >,
): WorkflowConversations {
  return state.selectedProjectSource === "local"
    ? state.workflowConversations
    : state.serverConversations;
}

/**
 * Makes a session the active one and lists it if it isn't there yet. The check compares objects,
 * not ids: with [b, a], showing a keeps the order, and a new c gives [c, b, a]. A copy of a listed
 * session would count as new and be listed twice, so callers pass the object from the list itself.
 */
function showSession(
  state: WorkflowConversationState,
  session: ConversationSession,
): WorkflowConversationState {
  const { sessions, activeConversationIds } = state;
  const { conversationId } = session;
  return {
    activeConversationId: conversationId,
    activeConversationIds: { ...activeConversationIds, "": conversationId },
    sessions: sessions.includes(session) ? sessions : [session, ...sessions],
  };
}
