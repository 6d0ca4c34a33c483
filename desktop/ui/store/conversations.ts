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
import { useDesktopStore } from "./store.ts";

/** Settles when the run has answered or waits for the user. */
export async function runConversation(args: string[], messageText: string): Promise<void> {
  const { selectedWorkflow: workflowId } = useDesktopStore.getState();
  const requestId = createId("req");
  let conversationId = "";
  updateConversations((current) => {
    const { conversations, session } = ensureWorkflowConversationState(current, workflowId);
    conversationId = session.conversationId;
    return updateWorkflowConversationState(conversations, workflowId, (state) =>
      updateConversationSession(state, conversationId, (session) => ({
        ...appendConversationMessages(
          session,
          createConversationTurnMessages({ requestId, messageText }),
        ),
        activeRequestId: requestId,
      })),
    );
  });
  const request = { workflowId, requestId };
  const run = await startRun(request, createPendingRun(request, { args, conversationId }));
  finishConversationTurn(request, conversationId, run);
}

/** The answer counts as cancelled at once; what its run still brings is left out. */
export function cancelConversationRun({
  conversationId,
  activeRequestId,
}: ConversationSession): void {
  const state = useDesktopStore.getState();
  const workflowId = state.selectedWorkflow;
  if (!activeRequestId) return;
  const run = findRuntimeEventRunRecord(state, workflowId, { requestId: activeRequestId });
  updateConversations((conversations) =>
    failConversationRun({
      conversations,
      workflowId,
      conversationId,
      requestId: activeRequestId,
      message: "user_cancelled",
      status: "aborted",
      updatedAt: readCurrentTime(),
    }),
  );
  if (run) cancelWorkflowRun(run.runId);
}

/** Begins another conversation; one that is still empty is used again. */
export function createConversation(): void {
  const { selectedWorkflow: workflowId } = useDesktopStore.getState();
  updateConversations((conversations) => {
    const { sessions = [] } = conversations[workflowId] ?? {};
    const blank = findReusableBlankConversationSession(sessions);
    const session = blank ?? createConversationSession();
    return updateWorkflowConversationState(conversations, workflowId, (state) => ({
      ...state,
      activeConversationId: session.conversationId,
      activeConversationIds: { ...state.activeConversationIds, "": session.conversationId },
      sessions: blank ? state.sessions : [session, ...state.sessions],
    }));
  });
}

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
