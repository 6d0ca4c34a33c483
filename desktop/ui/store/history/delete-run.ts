import {
  createRunRemovalPatch,
  isRunRecordMatch,
  RUN_LIST_LENGTH,
} from "../../model/runs/index.ts";
import { noteOpenProject } from "../record/open-project.ts";
import { dismissError, showError, useDesktopStore } from "../record/index.ts";
import { loadRunHistory } from "./run-history.ts";
import { createShownRunPatch } from "./selected-run.ts";
import { invalidateLocalRunStorageReport } from "./stored-reports.ts";

/** Removes a run of the open project for good. Answers whether it is gone. */
export async function deleteRunHistoryItem(runId: string): Promise<boolean> {
  const state = useDesktopStore.getState();
  const { selectedWorkflow: projectId, selectedProjectSource, localRunRecords: records } = state;
  const isOpen = noteOpenProject();
  // A server keeps its own.
  if (!projectId || selectedProjectSource === "server") return false;
  dismissError();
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
  if (isOpen() && state.runHistory.length >= RUN_LIST_LENGTH) void loadRunHistory();
  return true;
}
