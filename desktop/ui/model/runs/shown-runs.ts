/** Where a live run shows in the page: among its project's runs, in the history, in the run view. */
import {
  isRunOpen,
  isRunRecordMatch,
  readRunEnd,
  readWorkflowRunRequestId,
} from "@orvanta/shared/live-runs";
import type { ProjectSource } from "../projects/index.ts";
import {
  mergeRunSummaries,
  removeTransientRunSummaries,
  summarizeRunRecord,
  upsertLocalRunRecord,
} from "./run-lists.ts";
import type { LocalRunRecord, RunHistoryEntry, RunIds } from "./types.ts";

/** What of the page's state says which runs it shows. */
export interface ShownRunsState {
  /** By workflow id. */
  localRunRecords: Record<string, LocalRunRecord[]>;
  /** Runs of server projects that go on or wait. They are never stored, and go with their user. */
  serverRuntimeRunMemory: Record<string, LocalRunRecord[]>;
  selectedWorkflow: string;
  selectedProjectSource: ProjectSource;
  selectedRun: LocalRunRecord | null;
  /** Of the selected project. */
  runHistory: RunHistoryEntry[];
}

type RunRecords = Pick<ShownRunsState, "localRunRecords" | "serverRuntimeRunMemory">;

interface VisibleRunPatch {
  selectedRun: LocalRunRecord;
  runOutputStatus: string;
  output: { type: "run"; result: LocalRunRecord };
}

/** The field that holds the runs of one side: a project may have the same id on both. */
function readField(source: ProjectSource): keyof RunRecords {
  return source === "local" ? "localRunRecords" : "serverRuntimeRunMemory";
}

const NO_RUNS: LocalRunRecord[] = [];

/** What the page holds of the runs of the open project. */
export function readOpenRuns(
  state: RunRecords & Pick<ShownRunsState, "selectedWorkflow" | "selectedProjectSource">,
): LocalRunRecord[] {
  return state[readField(state.selectedProjectSource)][state.selectedWorkflow] ?? NO_RUNS;
}

export function findRuntimeEventRunRecord(
  state: RunRecords & Pick<ShownRunsState, "selectedRun">,
  workflowId: string,
  ids: RunIds,
  source: ProjectSource = "local",
): LocalRunRecord | null {
  const candidates = [state.selectedRun, ...(state[readField(source)][workflowId] ?? [])];
  return candidates.find((record) => isRunRecordMatch(record, ids)) ?? null;
}

/** The open runs that have ended since, or ask what they did not ask before. */
export function findSettledRuns(
  state: ShownRunsState,
  before: RunRecords,
): { workflowId: string; run: LocalRunRecord }[] {
  const settled = [];
  for (const source of ["local", "server"] as const) {
    const field = readField(source);
    if (state[field] === before[field]) continue;
    for (const [workflowId, runs] of Object.entries(before[field])) {
      if (state[field][workflowId] === runs) continue;
      for (const known of runs.filter(isRunOpen)) {
        const ids = { runId: known.runId, requestId: readWorkflowRunRequestId(known) };
        const run = findRuntimeEventRunRecord(state, workflowId, ids, source);
        if (!run || run.status === "running") continue;
        const question = run.pendingUserInput?.requestId;
        const isNewQuestion = question && question !== known.pendingUserInput?.requestId;
        if (run.status !== known.status || isNewQuestion) settled.push({ workflowId, run });
      }
    }
  }
  return settled;
}

/** The id under which the page has the run: its project may have got another one since the run was started. */
export function findProjectOfRun(
  state: Pick<ShownRunsState, "localRunRecords">,
  workflowId: string,
  ids: RunIds,
): string {
  const hasRun = (id: string) =>
    (state.localRunRecords[id] ?? []).some((record) => isRunRecordMatch(record, ids));
  if (hasRun(workflowId)) return workflowId;
  return Object.keys(state.localRunRecords).find(hasRun) ?? workflowId;
}

/** Runs of one project that go on at once each change their own entry. */
export function createLiveRunCachePatch(
  state: ShownRunsState,
  workflowId: string,
  liveRun: LocalRunRecord | null | undefined,
  requestId?: string,
  source: ProjectSource = "local",
): Partial<ShownRunsState> {
  if (!liveRun) return {};
  const field = readField(source);
  const isOpen = workflowId === state.selectedWorkflow && source === state.selectedProjectSource;
  return {
    [field]: upsertLocalRunRecord(state[field], workflowId, liveRun, { requestId }),
    ...(isOpen && createLiveRunHistoryPatch(state, liveRun, requestId)),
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
  const entry = { ...summarizeRunRecord(liveRun), ...readRunEnd(liveRun) };
  return { runHistory: mergeRunSummaries([entry], others) };
}

/** For a run that is gone, or has another record now. */
export function createRunRemovalPatch(
  state: RunRecords & Pick<ShownRunsState, "runHistory">,
  workflowId: string,
  runId: string,
  source: ProjectSource = "local",
): Partial<ShownRunsState> {
  return {
    ...createRunForgettingPatch(state, workflowId, runId, source),
    runHistory: removeTransientRunSummaries(state.runHistory, { runId }),
  };
}

/** For a run that has ended where others keep it: the history still lists it. */
export function createRunForgettingPatch(
  state: RunRecords,
  workflowId: string,
  runId: string,
  source: ProjectSource,
): Partial<ShownRunsState> {
  const field = readField(source);
  const records = removeTransientRunSummaries(state[field][workflowId] ?? [], { runId });
  return { [field]: { ...state[field], [workflowId]: records } };
}

/** Shows the run where it is the selected one. None is selected by itself: the user may be filling in a form. */
export function createVisibleRunPatch(
  { selectedRun }: Pick<ShownRunsState, "selectedRun">,
  liveRun: LocalRunRecord | null | undefined,
  requestId?: string,
): Partial<VisibleRunPatch> {
  if (!liveRun || !isRunRecordMatch(selectedRun, { runId: liveRun.runId, requestId })) return {};
  return {
    selectedRun: liveRun,
    runOutputStatus: liveRun.status,
    output: { type: "run", result: liveRun },
  };
}
