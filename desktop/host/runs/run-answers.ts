import {
  completeAnswer,
  readAnswerEnd,
  readReportConversationTitle,
  readTerminalWorkflowRunStatus,
  sanitizeStoredConversationMessage,
  withRunReport,
  type ConversationMessage,
  type LiveRunRecord,
} from "@orvanta/shared/live-runs";
import type { LocalDesktopStore, LocalRunRecord } from "../store/index.ts";
import type { LiveAnswer } from "./live-run.ts";

/**
 * Stores what a run has answered in its conversation. One that has not ended is stored as interrupted:
 * that is what it would be after a restart.
 *
 * A stored message keeps the id of its request only when it has ended. Then the page has had the last
 * word, as it has when the user stops an answer or removes the conversation.
 */
export function storeRunAnswer(
  database: LocalDesktopStore,
  workflowId: string,
  { conversationId, message }: LiveAnswer,
  run: LocalRunRecord,
): void {
  const stored = database.readRuntimeConversationMessage(workflowId, conversationId, message.id);
  if (!stored || stored.message.requestId) return;
  const { title, titleLocked } = stored;
  const record = withRunReport(run);
  const answer = endAnswer(message, record);
  database.upsertRuntimeConversationMessage(workflowId, {
    ...stored,
    title: titleLocked ? title : (readReportConversationTitle(record.report) ?? title),
    updatedAt: answer.updatedAt,
    message: { ...answer, createdAt: stored.message.createdAt },
  });
}

function endAnswer(message: ConversationMessage, run: LiveRunRecord): ConversationMessage {
  // Its run has told of its failure.
  if (message.status !== "running") return message;
  return readTerminalWorkflowRunStatus(run)
    ? completeAnswer(message, readAnswerEnd(run, message.items))
    : sanitizeStoredConversationMessage(message);
}
