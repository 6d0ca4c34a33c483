/** Whose answer a conversation is waiting for. */
import type { WorkflowOutputItem } from "../output/index.ts";
import { findSession } from "./sessions.ts";
import type { ConversationMessage, ConversationSession, WorkflowConversations } from "./types.ts";

export function readConversationAssistantItems({
  conversations,
  workflowId,
  conversationId,
  requestId,
}: {
  conversations: WorkflowConversations;
  workflowId: string;
  conversationId: string;
  requestId?: string;
}): WorkflowOutputItem[] {
  if (!requestId) return [];
  const message = findSession(conversations, workflowId, conversationId)?.messages.find(
    ({ role, requestId: id }) => role === "assistant" && id === requestId,
  );
  return message?.items ?? [];
}

export function findActiveConversationRequestId(
  conversations: WorkflowConversations,
  workflowId: string,
  conversationId: string,
  runId: string,
): string | undefined {
  const session = findSession(conversations, workflowId, conversationId);
  const running = session?.messages.find(
    (message) =>
      message.role === "assistant" && message.runId === runId && message.status === "running",
  );
  // By now, the conversation may wait for a later message, or for one that was sent on another machine.
  return session?.activeRunId === runId ? session.activeRequestId : running?.requestId;
}

/** Marks the newest answer that is still open: people may have asked for several, each on a machine of their own. */
export function markOpenAnswer(
  messages: ConversationMessage[],
): Pick<ConversationSession, "activeRequestId" | "activeRunId"> {
  const open = messages.findLast(({ role, requestId, status }) => {
    return role === "assistant" && requestId && status === "running";
  });
  return { activeRequestId: open?.requestId, activeRunId: open?.runId };
}

/** What comes for a request that was cancelled or replaced is dropped. */
export function isConversationRequestActive(
  conversations: WorkflowConversations,
  workflowId: string,
  conversationId: string,
  requestId?: string,
): boolean {
  if (!requestId) return true;
  const session = findSession(conversations, workflowId, conversationId);
  if (!session) return false;
  return (
    session.activeRequestId === requestId ||
    session.messages.some(
      (message) => message.requestId === requestId && message.status === "running",
    )
  );
}
