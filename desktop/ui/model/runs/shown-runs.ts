/** Where a live run shows in the page: among its project's runs, in the history, in the run view. */
import { isRunRecordMatch } from "@orvanta/shared/live-runs";
import {
  mergeRunSummaries,
  removeTransientRunSummaries,
  summarizeRunRecord,
  upsertLocalRunRecord,
} from "./run-lists.ts";
import { serverRuntimeRunMemory } from "./server-runs.ts";
import type { LocalRunRecord, RunHistoryEntry, RunIds } from "./types.ts";

/** What of the page's state says which runs it shows. */
export interface ShownRunsState {
  /** By workflow id. */
  localRunRecords: Record<string, LocalRunRecord[]>;
  selectedWorkflow: string;
  selectedRun: LocalRunRecord | null;
  /** Of the selected project. */
  runHistory: RunHistoryEntry[];
}

interface VisibleRunPatch {
  selectedRun: LocalRunRecord;
  runOutputStatus: string;
  output: { type: "run"; result: LocalRunRecord };
}

export function findRuntimeEventRunRecord(
  state: Pick<ShownRunsState, "selectedRun" | "localRunRecords">,
  workflowId: string,
  ids: RunIds,
  source: "local" | "server" = "local",
): LocalRunRecord | null {
  const records =
    source === "local" ? state.localRunRecords[workflowId] : serverRuntimeRunMemory.get(workflowId);
  const candidates = [state.selectedRun, ...(records ?? [])];
  return candidates.find((record) => isRunRecordMatch(record, ids)) ?? null;
}

function hasStoredRunRecordMatch(
  state: Pick<ShownRunsState, "localRunRecords">,
  workflowId: string,
  ids: RunIds,
): boolean {
  const records = state.localRunRecords[workflowId] ?? [];
  return records.some((record) => isRunRecordMatch(record, ids));
}

/** The id under which the page has the run: its project may have got another one since the run was started. */
export function findProjectOfRun(
  state: Pick<ShownRunsState, "localRunRecords">,
  workflowId: string,
  ids: RunIds,
): string {
  const hasRun = (id: string) => hasStoredRunRecordMatch(state, id, ids);
  if (hasRun(workflowId)) return workflowId;
  return Object.keys(state.localRunRecords).find(hasRun) ?? workflowId;
}

/** Runs of one project that go on at once each change their own entry. */
export function createLiveRunCachePatch(
  state: ShownRunsState,
  workflowId: string,
  liveRun: LocalRunRecord | null | undefined,
  requestId?: string,
): Partial<ShownRunsState> {
  if (!liveRun) return {};
  return {
    localRunRecords: upsertLocalRunRecord(state.localRunRecords, workflowId, liveRun, {
      requestId,
    }),
    ...(workflowId === state.selectedWorkflow &&
      createLiveRunHistoryPatch(state, liveRun, requestId)),
  };
}

function createLiveRunHistoryPatch(
  state: Pick<ShownRunsState, "runHistory">,
  liveRun: LocalRunRecord,
  requestId?: string,
): Partial<ShownRunsState> {
  const others = removeTransientRunSummaries(state.runHistory, {
    runId: liveRun.runId,
    requestId,
  });
  return { runHistory: mergeRunSummaries([summarizeRunRecord(liveRun)], others) };
}

/** For a run that is gone, or has another record now. */
export function createRunRemovalPatch(
  { localRunRecords, runHistory }: Pick<ShownRunsState, "localRunRecords" | "runHistory">,
  workflowId: string,
  runId: string,
): Pick<ShownRunsState, "localRunRecords" | "runHistory"> {
  const records = removeTransientRunSummaries(localRunRecords[workflowId] ?? [], { runId });
  return {
    localRunRecords: { ...localRunRecords, [workflowId]: records },
    runHistory: removeTransientRunSummaries(runHistory, { runId }),
  };
}

/** Shows the run where it is the selected one; `revealUntracked` selects one that is new. */
export function createVisibleRunPatch(
  state: Pick<ShownRunsState, "selectedRun" | "localRunRecords">,
  workflowId: string,
  liveRun: LocalRunRecord | null | undefined,
  requestId?: string,
  { revealUntracked = false }: { revealUntracked?: boolean } = {},
): Partial<VisibleRunPatch> {
  if (!liveRun) return {};
  const ids = { runId: liveRun.runId, requestId };
  const isRevealed =
    revealUntracked && !state.selectedRun && !hasStoredRunRecordMatch(state, workflowId, ids);
  if (!isRevealed && !isRunRecordMatch(state.selectedRun, ids)) return {};
  return {
    selectedRun: liveRun,
    runOutputStatus: liveRun.status,
    output: { type: "run", result: liveRun },
  };
}
