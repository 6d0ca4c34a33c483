import {
  compareRunsByCreatedAtDesc,
  cutRunList,
  type RunHistoryEntry,
} from "../../model/runs/index.ts";

/** The selected run may be older than the history reaches, and is known better than its line there. */
export function listRuns(
  runHistory: RunHistoryEntry[],
  selectedRun: RunHistoryEntry | null,
): RunHistoryEntry[] {
  if (!selectedRun) return runHistory;
  const others = runHistory.filter(({ runId }) => runId !== selectedRun.runId);
  return cutRunList([selectedRun, ...others].sort(compareRunsByCreatedAtDesc));
}
