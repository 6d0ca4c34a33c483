/*
 * Gathers the run records that belong to a conversation and turns history entries into records of
 * the same shape. Summaries have to pass through createSummaryRunRecord first, so that the merge
 * deals with one type and a view can treat all runs alike.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import type { ConversationSession } from "../../../model/conversations/index.ts";
import {
  mergeRunRecordsById,
  type LocalRunRecord,
  type RunHistoryEntry,
  type WorkflowRunStatus,
} from "../../../model/runs/index.ts";

interface KnownRuns {
  selectedRun: LocalRunRecord | null;
  /** From the history. */
  summaries: LocalRunRecord[];
  localRunRecords: LocalRunRecord[];
}

/** The runs that have answered in a conversation, newest first. Of some, only the line in the history is known. */
export function collectConversationRunRecords(
  session: ConversationSession | undefined,
  { selectedRun, summaries, localRunRecords }: KnownRuns,
): LocalRunRecord[] {
  if (!session) return [];
  const runIds = new Set(session.messages.map(({ runId }) => runId));
  // A run belongs here if a message names it, or if it names the conversation itself, directly or
  // in its external part. A run that no message names yet is still found by the latter.
  const isOfSession = ({ runId, conversationId, external }: LocalRunRecord) =>
    runIds.has(runId) ||
    [conversationId, external?.conversationId].includes(session.conversationId);
  // The order matters for runs known more than once: the fullest source comes last, and the
  // selected run takes the place of its summary.
  const known = [...summaries, ...localRunRecords, ...(selectedRun ? [selectedRun] : [])];
  return mergeRunRecordsById(known.filter(isOfSession));
}

/** Says in a report what the line in the history says. */
export function createSummaryRunRecord(summary: RunHistoryEntry): LocalRunRecord {
  const { runId, workflowName, conversationId, status, createdAt, durationMs, exitCode } = summary;
  const { target, resolvedTarget } = summary;
  // An exit code of 2 gives a message with that number, and 0 gives an empty one.
  const errMessage =
    exitCode === 0 ? "" : translateDesktop("workflowExitedWith", { code: exitCode });
  // Output, nodes and registry are empty because the entry does not supply them here. The result
  // has ok set to true even for a failed run; the failure shows in errCode, so exit code 2 becomes
  // errCode 2.
  return {
    ...summary,
    stdout: "",
    stderr: "",
    report: {
      runId,
      workflowName,
      conversationId,
      status: status as WorkflowRunStatus,
      startedAt: createdAt,
      durationMs,
      definedNodes: [],
      registry: [],
      nodes: [],
      outputs: [],
      result: { ok: true, data: { errCode: exitCode, errMessage, output: null } },
      runner: { exitCode, target, resolvedTarget },
    },
  };
}
