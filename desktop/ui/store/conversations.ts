/** The conversations of the selected project: each message starts a run that answers it. */
import {
  appendConversationMessages,
  createConversationSession,
  createConversationTurnMessages,
  ensureWorkflowConversationState,
  failConversationRun,
  findReusableBlankConversationSession,
  updateConversationSession,
  updateWorkflowConversationState,
  type ConversationSession,
} from "../conversations/index.ts";
import { createId, readCurrentTime } from "../records/index.ts";
import { findRuntimeEventRunRecord } from "../runs/index.ts";
import { finishConversationTurn, updateConversations } from "./conversation-turns.ts";
import { cancelWorkflowRun, createPendingRun, startRun } from "./run.ts";
import { showError, useDesktopStore } from "./store.ts";
import { cancelPendingUserInputRun } from "./user-input.ts";

/** Settles when the run has answered or waits for the user. */
export async function runConversation(args: string[], messageText: string): Promise<void> {
  // The store is read once, and the change below builds on this snapshot instead of its argument:
  // ensureWorkflowConversationState may have added the session whose ID is used here. Nothing is
  // awaited in between, so no other change can get lost.
  const { selectedWorkflow: workflowId, workflowConversations } = useDesktopStore.getState();
  const current = ensureWorkflowConversationState(workflowConversations, workflowId);
  const { conversationId } = current.session;
  // This ID ties the messages, the session's active request and the run together, so that a later
  // answer can be matched to its turn.
  const requestId = createId("req");
  const messages = createConversationTurnMessages({ requestId, messageText });
  updateConversations(() =>
    updateWorkflowConversationState(current.conversations, workflowId, (state) =>
      updateConversationSession(state, conversationId, (session) => ({
        ...appendConversationMessages(session, messages),
        activeRequestId: requestId,
      })),
    ),
  );
  // The project's ID is noted before the wait. The user may select another project while the run
  // goes on, and the answer still goes to the one that asked.
  const request = { workflowId, requestId };
  const run = await startRun(request, createPendingRun(request, { args, conversationId }));
  finishConversationTurn(request, conversationId, run);
}

/** The answer counts as cancelled at once; what its run still brings is left out. */
export async function cancelConversationRun(session: ConversationSession): Promise<void> {
  const { conversationId, activeRequestId: requestId, activeRunId: runId } = session;
  const state = useDesktopStore.getState();
  const workflowId = state.selectedWorkflow;
  // Without an active request no answer is under way, and there is nothing to cancel.
  if (!requestId) return;
  const run = findRuntimeEventRunRecord(state, workflowId, { runId, requestId });
  // A run that waits for the user is ended through its open question. The conversation is not
  // marked as failed here, and an error is shown rather than thrown.
  if (run?.status === "waiting_for_input" && run.pendingUserInput) {
    await cancelPendingUserInputRun(run.runId, run.pendingUserInput).catch(showError);
    return;
  }
  const end = { message: "user_cancelled", status: "aborted", updatedAt: readCurrentTime() };
  // The turn ends before the run is told to stop. In the other order, the run could still bring an
  // answer to a turn that counts as active.
  updateConversations((conversations) =>
    failConversationRun({ conversations, workflowId, conversationId, requestId, ...end }),
  );
  // A request may have no run record yet; then only the conversation's turn ends.
  if (run) cancelWorkflowRun(run.runId);
}

/** Begins another conversation; one that is still empty is used again. */
export function createConversation(): void {
  const { selectedWorkflow: workflowId } = useDesktopStore.getState();
  updateConversations((conversations) => {
    // A project without any conversations has no entry yet, and counts as one with an empty list.
    const { sessions = [] } = conversations[workflowId] ?? {};
    const blank = findReusableBlankConversationSession(sessions);
    const session = blank ?? createConversationSession();
    // With sessions A and B and none blank, a new N gives N, A, B. If B is blank, the list stays
    // as it is and B becomes the active one. The entry under the empty key has to change along
    // with activeConversationId, or the two would name different conversations.
    return updateWorkflowConversationState(conversations, workflowId, (state) => ({
      ...state,
      activeConversationId: session.conversationId,
      activeConversationIds: { ...state.activeConversationIds, "": session.conversationId },
      sessions: blank ? state.sessions : [session, ...state.sessions],
    }));
  });
}

/**
 * Moves only the two marks of the active conversation. The sessions stay untouched, so an answer
 * under way in the one left behind goes on. Whether the ID belongs to a session is not checked
 * here.
 */
export function selectConversation(conversationId: string): void {
  const { selectedWorkflow: workflowId } = useDesktopStore.getState();
  updateConversations((conversations) =>
    updateWorkflowConversationState(conversations, workflowId, (state) => ({
      ...state,
      activeConversationId: conversationId,
      activeConversationIds: { ...state.activeConversationIds, "": conversationId },
    })),
  );
}
