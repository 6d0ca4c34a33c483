/*
 * Turns the raw values of a task into the texts that its row shows: status, time of creation,
 * duration, and the titles found in its conversation. The functions keep no state; what they can't
 * read becomes a fallback text or undefined, which lets the caller choose another source.
 */
import { translateDesktop, type MessageKey } from "@orvanta/shared/i18n";
import type { WorkflowConversations } from "../../model/conversations/index.ts";
import { formatShortDateTime } from "../short-time.ts";
import type { RecentRunTask } from "./tasks.ts";

const STATUS_KEYS: Record<string, MessageKey<"desktop">> = {
  running: "runStatusRunning",
  waiting_for_input: "runStatusWaitingForInput",
  failed: "runStatusFailed",
  timed_out: "runStatusTimedOut",
  success: "runStatusSuccess",
  aborted: "runStatusAborted",
};

export function formatRunStatus(status: string): string {
  return translateDesktop(STATUS_KEYS[status] ?? "runStatusHistory");
}

export function formatRunCreatedAt(createdAt: string, now = new Date()): string {
  return formatShortDateTime(new Date(createdAt), now) ?? translateDesktop("timeUnknown");
}

/** Nothing for a run that took no time, or goes on. */
export function formatTaskDuration({ durationMs = 0 }: RecentRunTask): string | undefined {
  // The limits are compared before rounding, so 59,999 ms still counts as seconds and reads
  // "60.0s".
  if (!Number.isFinite(durationMs) || durationMs <= 0) return undefined;
  if (durationMs < 1000) return `${durationMs}ms`;
  if (durationMs < 60_000) return `${(durationMs / 1000).toFixed(1)}s`;
  return `${Math.round(durationMs / 60_000)}min`;
}

/** What the user wrote that the run answers, and what the conversation is called. */
export function findConversationTitles(
  conversations: WorkflowConversations,
  { workflowId, conversationId, runId, question: toldByRun }: RecentRunTask,
): { run?: string; conversation?: string } {
  const session =
    conversationId &&
    conversations[workflowId]?.sessions.find((known) => known.conversationId === conversationId);
  // The question noted on the task serves only where the conversation is not held.
  if (!session) return { run: toldByRun };
  const questions = session.messages.filter(
    ({ role, content }) => role === "user" && content.trim() !== "",
  );
  // The question names its request, the answer the run as well.
  const requests = session.messages.filter((message) => message.runId === runId);
  // A question without a `requestId` must not match an answer that has none either, hence the
  // check for undefined. The last match wins if several questions share the request.
  const question = questions.findLast(
    ({ requestId, runId: ownRunId }) =>
      ownRunId === runId ||
      (requestId !== undefined && requests.some((answer) => answer.requestId === requestId)),
  );
  // A blank title becomes undefined, so that the row's `??` moves on to the next source.
  return { run: question?.content.trim(), conversation: session.title.trim() || undefined };
}
