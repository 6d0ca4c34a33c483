/*
 * Turns a stored run into an entry of the history list, with its texts already formatted.
 */
import { formatRunTime } from "../../model/diagnostics/index.ts";
import { formatRunStatusLabel, type RunHistoryEntry } from "../../model/runs/index.ts";
import { getStatusTone, StatusMark } from "../../projects/run-status/index.ts";
import type { HistoryEntry } from "../run-shell/index.ts";
import { formatDate, formatWorkflowRunArgs, formatWorkflowRunSummaryTitle } from "./run-texts.ts";

export function createWorkflowHistoryItem(run: RunHistoryEntry): HistoryEntry {
  const { runId, status, createdAt, args } = run;
  // A status with the danger tone is also told in words, as the first fact, because the last facts
  // are the first to be left out. `readDetails` drops the repetition of `state`.
  const failure = getStatusTone(status) === "danger" ? [formatRunStatusLabel(status)] : [];
  return {
    id: runId,
    title: formatWorkflowRunSummaryTitle(run),
    state: formatRunStatusLabel(status),
    storedState: status,
    mark: <StatusMark status={status} />,
    isBusy: status === "running",
    facts: [...failure, formatDate(createdAt), formatRunTime(run), formatWorkflowRunArgs(args)],
  };
}
