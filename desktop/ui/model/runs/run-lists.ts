/** The short lists of runs that the page keeps for each project, newest first. */
import { compareNewestFirst } from "@orvanta/shared/records";
import { isEntryOfRun, isRunOpen, withRunReport } from "@orvanta/shared/live-runs";
import type { LocalRunRecord, RunHistoryEntry, RunIds } from "./types.ts";

/**
 * So many runs stand in a list, and every other one that goes on or waits. Those of schedules are counted apart, as
 * they would soon push out all others.
 */
export const RUN_LIST_LENGTH = 20;

export function cutRunList<Run extends { status: string; source?: string }>(runs: Run[]): Run[] {
  const places = { own: 0, schedule: 0 };
  return runs.filter((run) => {
    const place = places[run.source === "schedule" ? "schedule" : "own"]++;
    return place < RUN_LIST_LENGTH || isRunOpen(run);
  });
}

/** The record in front, in place of what stood for the same run or for its request. */
export function upsertLocalRunRecord(
  records: Record<string, LocalRunRecord[]>,
  workflowId: string,
  record: LocalRunRecord,
  { requestId }: { requestId?: string } = {},
): Record<string, LocalRunRecord[]> {
  const ids = { runId: record.runId, requestId };
  const others = removeTransientRunSummaries(records[workflowId] ?? [], ids);
  return { ...records, [workflowId]: cutRunList([withoutStoredReport(record), ...others]) };
}

/** A report can be of any size. Once it is stored, the page holds that of the shown run alone. */
function withoutStoredReport(run: LocalRunRecord): LocalRunRecord {
  if (isRunOpen(run) || !run.localReportStored) return run;
  return withRunReport({ ...run, report: null, reportHydrated: false });
}

export function summarizeRunRecord(record: LocalRunRecord): RunHistoryEntry {
  const {
    clientRequestId: _clientRequestId,
    stdout: _stdout,
    stderr: _stderr,
    report: _report,
    reportHydrated: _reportHydrated,
    localReportStored: _localReportStored,
    pendingUserInput: _pendingUserInput,
    resolvedUserInputs: _resolvedUserInputs,
    ...summary
  } = record;
  return summary;
}

export function summarizeLocalRunRecords(records: LocalRunRecord[]): RunHistoryEntry[] {
  return records.map(summarizeRunRecord);
}

/** Of a run that stands in both lists, the local entry counts. */
export function mergeRunSummaries(
  localRuns: RunHistoryEntry[],
  remoteRuns: RunHistoryEntry[],
): RunHistoryEntry[] {
  const localIds = new Set(localRuns.map(({ runId }) => runId));
  const others = remoteRuns.filter(({ runId }) => !localIds.has(runId));
  return cutRunList(mergeById([...localRuns, ...others]));
}

/** Of several records of one run the last counts. */
export function mergeRunRecordsById(records: LocalRunRecord[]): LocalRunRecord[] {
  return mergeById(records);
}

function mergeById<Run extends RunPlace>(runs: Run[]): Run[] {
  const merged = new Map(runs.map((run) => [run.runId, run]));
  return [...merged.values()].sort(compareRunsByCreatedAtDesc);
}

type RunPlace = Pick<LocalRunRecord, "runId" | "createdAt">;

/** The order of every list of runs: the newest first, and of those that began at once the greater id. */
export function compareRunsByCreatedAtDesc(left: RunPlace, right: RunPlace): number {
  return (
    compareNewestFirst(left.createdAt, right.createdAt) ||
    compareNewestFirst(left.runId, right.runId)
  );
}

/** The list without the entries that stand for a run under its own id or under that of its request. */
export function removeTransientRunSummaries<Run extends { runId: string }>(
  runs: Run[],
  ids: RunIds,
): Run[] {
  return runs.filter((run) => !isEntryOfRun(run, ids));
}
