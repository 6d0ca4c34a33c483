/** Whose answer a conversation is waiting for. */
import type { WorkflowOutputItem } from "../output/index.ts";
import { findSession } from "./sessions.ts";
import type { WorkflowConversations } from "./types.ts";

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
  return session?.activeRequestId ?? running?.requestId;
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
