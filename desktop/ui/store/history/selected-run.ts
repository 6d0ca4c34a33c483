import { translateDesktop } from "@orvanta/shared/i18n";
import { canAttemptRemoteServerAuth } from "../../model/connection/index.ts";
import {
  isRunRecordMatch,
  normalizeWorkflowRunRecord,
  readOpenRuns,
  upsertLocalRunRecord,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { apiClient, isApiSuccess } from "../../server/index.ts";
import { awaitUntoldRun } from "../record/asking-again.ts";
import { noteOpenProject } from "../record/open-project.ts";
import {
  createNewestCheck,
  showError,
  useDesktopStore,
  type DesktopState,
} from "../record/index.ts";
import { loadRunHistory } from "./run-history.ts";

/** What is still being read for the run before is dropped. */
const startSelection = createNewestCheck();

/** Answers whether nothing else has been chosen since, and the project is still open. */
export function startRunSelection(): () => boolean {
  const isNewest = startSelection();
  const isOpen = noteOpenProject();
  return () => isNewest() && isOpen();
}

export interface SelectRunOptions {
  /** Whether the workspace turns to its runs; it does unless told otherwise. */
  revealHistory?: boolean;
}

/** Shows a run of the open project, whose report is read only now. */
export async function selectRun(
  runId: string,
  { revealHistory = true }: SelectRunOptions = {},
): Promise<void> {
  const { selectedWorkflow: projectId, selectedProjectSource } = useDesktopStore.getState();
  if (!projectId) return;
  const isCurrent = startRunSelection();
  const show = (run: LocalRunRecord) =>
    useDesktopStore.setState({
      ...createShownRunPatch(run, "idle"),
      ...(revealHistory && { workspaceCenterView: "run" }),
    });

  if (selectedProjectSource === "server") {
    // What goes on is known better here.
    const live = readOpenRuns(useDesktopStore.getState()).find((run) => run.runId === runId);
    if (live) return show(live);
  } else {
    const run = await readLocalRun(projectId, runId, isCurrent);
    if (!isCurrent()) return;
    if (run) return show(run);
    if (!canAttemptRemoteServerAuth(useDesktopStore.getState().connection)) return tellRunGone();
  }
  useDesktopStore.setState({ historyLoading: true });
  const answer = await apiClient.getRun(projectId, runId);
  if (!isCurrent()) return;
  const run = normalizeWorkflowRunRecord(answer.data, projectId);
  if (isApiSuccess(answer) && run) {
    show(run);
    if (run.status === "running") void followShownRun(projectId, run, isCurrent);
    return;
  }
  const { errCode, errMessage } = answer;
  // A server may not even know the project.
  if (selectedProjectSource === "local" && errCode === 404) return tellRunGone();
  showError(errMessage, errCode, { change: { historyLoading: false } });
}

/** A run of a schedule, of somebody else or of an earlier window: nobody tells this page how it goes on. */
async function followShownRun(
  projectId: string,
  { runId }: LocalRunRecord,
  isCurrent: () => boolean,
): Promise<void> {
  const isShown = () => isCurrent() && useDesktopStore.getState().selectedRun?.status === "running";
  const show = (selectedRun: LocalRunRecord) =>
    useDesktopStore.setState(({ output }) => ({
      selectedRun,
      ...(output.type === "run" && { output: { type: "run", result: selectedRun } }),
    }));
  const answer = await awaitUntoldRun(projectId, runId, isShown, show);
  if (!answer) return;
  const run = normalizeWorkflowRunRecord(answer.data, projectId);
  if (isApiSuccess(answer) && run) show(run);
  else showError(answer.errMessage, answer.errCode);
  // There it still runs.
  await loadRunHistory();
}

function tellRunGone(): Promise<void> {
  showError(translateDesktop("runNotKept"));
  // It may have been removed only now, and so the list has changed.
  return loadRunHistory();
}

async function readLocalRun(
  projectId: string,
  runId: string,
  isCurrent: () => boolean,
): Promise<LocalRunRecord | null> {
  const { localRunRecords } = useDesktopStore.getState();
  const known = localRunRecords[projectId]?.find((run) => isRunRecordMatch(run, { runId }));
  if (known && known.reportHydrated !== false) return known;
  useDesktopStore.setState({ historyLoading: true });
  // What can't be read here may be on the server.
  const stored = await window.orvantaDesktop.getLocalRunRecord(projectId, runId).catch(() => null);
  const run = normalizeWorkflowRunRecord(stored, projectId, { allowLocalReportStored: true });
  if (run && isCurrent()) {
    useDesktopStore.setState((state) => ({
      localRunRecords: upsertLocalRunRecord(state.localRunRecords, projectId, run),
    }));
  }
  return run;
}

/** Shows the run, or none. What was still being read for another one is dropped. */
export function showRun(run: LocalRunRecord | null): void {
  startRunSelection();
  useDesktopStore.setState(createShownRunPatch(run, run?.status ?? "idle"));
}

/** `runOutputStatus` follows the run's events; one that is only looked at has none. */
export function createShownRunPatch(
  run: LocalRunRecord | null,
  runOutputStatus: string,
): Partial<DesktopState> {
  return {
    selectedRun: run,
    runOutputMarkdown: "",
    runOutputStatus,
    output: run ? { type: "run", result: run } : { type: "empty" },
    historyLoading: false,
  };
}
