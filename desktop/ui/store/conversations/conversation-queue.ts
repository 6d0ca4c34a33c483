/** The messages that wait while a run answers the one before them. */
import {
  dequeueConversationInput,
  reorderConversationQueuedInputs,
  type ConversationSession,
} from "../../model/conversations/index.ts";
import {
  cancelConversationRun,
  startConversationTurn,
  updateConversation,
} from "./conversations.ts";
import { useDesktopStore } from "../record/index.ts";

/**
 * Sends the next message of a conversation as soon as no run answers in it, whatever ended the one
 * before. The messages of a project that is not open wait until it is opened again, and those that an
 * earlier page has left wait until the user sends something.
 */
export function startConversationQueues(): void {
  useDesktopStore.subscribe((state, before) => {
    const { selectedWorkflow: workflowId, workflowConversations } = state;
    const isUnchanged =
      workflowConversations === before.workflowConversations &&
      workflowId === before.selectedWorkflow;
    if (isUnchanged) return;
    for (const session of workflowConversations[workflowId]?.sessions ?? []) {
      const { conversationId, activeRequestId, queuedInputReady, queuedInputs = [] } = session;
      const next = queuedInputs[0];
      if (!next || activeRequestId || !queuedInputReady) continue;
      void startConversationTurn(workflowId, conversationId, next);
      // Starting it has changed the state, and so the others have been looked at.
      return;
    }
  });
}

/** Sends a waiting message now, in place of the answer that is under way. */
export async function promoteConversationQueuedInput(
  session: ConversationSession,
  inputId: string,
): Promise<void> {
  const { selectedWorkflow } = useDesktopStore.getState();
  updateConversation(selectedWorkflow, session.conversationId, (current) => ({
    ...reorderConversationQueuedInputs(current, [inputId]),
    queuedInputReady: true,
  }));
  await cancelConversationRun(session);
}

export function deleteConversationQueuedInput(
  { conversationId }: ConversationSession,
  inputId: string,
): void {
  const { selectedWorkflow } = useDesktopStore.getState();
  updateConversation(
    selectedWorkflow,
    conversationId,
    (session) => dequeueConversationInput(session, inputId).session,
  );
}
