import { projectUsesExecutor } from "../../model/projects/index.ts";
import {
  createRunRemovalPatch,
  isRunRecordMatch,
  mergeRunRecordsById,
  mergeRunSummaries,
  normalizeStoredRuns,
  readOpenRuns,
  summarizeLocalRunRecords,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { apiClient } from "../../server/index.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { createShownRunPatch } from "./selected-run.ts";
import { invalidateLocalRunStorageReport } from "./stored-reports.ts";

/** How many runs the list holds; older ones are only in the store. */
const HISTORY_LENGTH = 20;

export async function loadRunHistory(
  projectId = useDesktopStore.getState().selectedWorkflow,
): Promise<void> {
  const { workflows, selectedProjectSource } = useDesktopStore.getState();
  if (!projectId || !projectUsesExecutor(workflows, projectId, selectedProjectSource)) {
    useDesktopStore.setState({
      historyLoading: false,
      runHistory: [],
      selectedRun: null,
      runOutputMarkdown: "",
      runOutputStatus: "idle",
    });
    return;
  }
  const isOpen = noteOpenProject(projectId);
  useDesktopStore.setState({ historyLoading: true });
  if (selectedProjectSource === "server") {
    const { data } = await apiClient.listRuns(projectId, HISTORY_LENGTH);
    if (!isOpen()) return;
    const kept = summarizeLocalRunRecords(normalizeStoredRuns(data, projectId));
    useDesktopStore.setState((state) => {
      const live = summarizeLocalRunRecords(readOpenRuns(state));
      // What goes on is known better here. Without any, the list is as the server gives it.
      const runHistory = live.length > 0 ? mergeRunSummaries(live, kept) : kept;
      return { historyLoading: false, runHistory };
    });
    return;
  }
  // Without an answer, what the page knows of the runs is still a list.
  const stored = await window.orvantaDesktop
    .listLocalRunRecords(projectId, HISTORY_LENGTH)
    .catch(() => undefined);
  if (!isOpen()) return;
  useDesktopStore.setState(({ localRunRecords }) => {
    const known = localRunRecords[projectId] ?? [];
    const records = stored ? mergeStoredRuns(normalizeStoredRuns(stored, projectId), known) : known;
    return {
      historyLoading: false,
      localRunRecords: { ...localRunRecords, [projectId]: records },
      runHistory: summarizeLocalRunRecords(records),
    };
  });
}

/**
 * The store has summaries. What goes on is known better here, until the store says that it has ended; so is
 * an end that could not be stored yet.
 */
function mergeStoredRuns(stored: LocalRunRecord[], known: LocalRunRecord[]): LocalRunRecord[] {
  const live = known.filter((run) => {
    const { status } = stored.find(({ runId }) => runId === run.runId) ?? run;
    return status === "running" && run.reportHydrated !== false;
  });
  return mergeRunRecordsById([...stored, ...live]).slice(0, HISTORY_LENGTH);
}

/** Removes a run of the open project for good. Answers whether it is gone. */
export async function deleteRunHistoryItem(runId: string): Promise<boolean> {
  const state = useDesktopStore.getState();
  const { selectedWorkflow: projectId, selectedProjectSource, localRunRecords: records } = state;
  const isOpen = noteOpenProject();
  // A server keeps its own.
  if (!projectId || selectedProjectSource === "server") return false;
  try {
    const { deleted } = await window.orvantaDesktop.deleteLocalRunRecord(projectId, runId);
    // The host has none of a run that was stopped before it had begun.
    if (!deleted && !records[projectId]?.some((run) => run.runId === runId)) return false;
  } catch (error) {
    showError(error);
    return false;
  }
  invalidateLocalRunStorageReport(projectId, runId);
  useDesktopStore.setState((state) => ({
    ...createRunRemovalPatch(state, projectId, runId),
    ...(isOpen() && { workspaceCenterView: "run" }),
    ...(isRunRecordMatch(state.selectedRun, { runId }) && {
      ...createShownRunPatch(null, "idle"),
      workspaceDiagnostic: null,
    }),
  }));
  // There is room for an older one.
  if (isOpen() && state.runHistory.length >= HISTORY_LENGTH) void loadRunHistory();
  return true;
}
