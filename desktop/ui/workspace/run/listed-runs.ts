import { compareRunsByCreatedAtDesc, type RunHistoryEntry } from "../../model/runs/index.ts";

const LENGTH_WITH_SELECTED_RUN = 20;

/** The selected run may be older than the history reaches, and is known better than its line there. */
export function listRuns(
  runHistory: RunHistoryEntry[],
  selectedRun: RunHistoryEntry | null,
): RunHistoryEntry[] {
  if (!selectedRun) return runHistory;
  const others = runHistory.filter(({ runId }) => runId !== selectedRun.runId);
  return [selectedRun, ...others]
    .sort(compareRunsByCreatedAtDesc)
    .slice(0, LENGTH_WITH_SELECTED_RUN);
}
