/** The runs of the selected project, and the one of them that is shown. */
import {
  isRunRecordMatch,
  mergeRunSummaries,
  normalizeWorkflowRunRecord,
  summarizeRunRecord,
  type LocalRunRecord,
} from "../../model/runs/index.ts";
import { withoutRun } from "./put-run.ts";
import { showError, useDesktopStore } from "../record/index.ts";

/** Grows whenever another run is to be shown: what was still being read for the one before is dropped. */
let runSelectionEpoch = 0;

export async function loadRunHistory(): Promise<void> {
  const { selectedWorkflow: workflowId } = useDesktopStore.getState();
  if (!workflowId) return;
  const isCurrent = () => useDesktopStore.getState().selectedWorkflow === workflowId;
  useDesktopStore.setState({ historyLoading: true });
  try {
    const listed = await window.orvantaDesktop.listLocalRunRecords(workflowId);
    if (!isCurrent()) return;
    const stored = listed.flatMap((run) => normalizeWorkflowRunRecord(run, workflowId) ?? []);
    useDesktopStore.setState(({ localRunRecords }) => {
      // What goes on is known here better than in the store.
      const open = (localRunRecords[workflowId] ?? []).filter(({ status }) => status === "running");
      return {
        historyLoading: false,
        runHistory: mergeRunSummaries(open.map(summarizeRunRecord), stored.map(summarizeRunRecord)),
      };
    });
  } catch (error) {
    if (!isCurrent()) return;
    useDesktopStore.setState({ historyLoading: false });
    showError(error);
  }
}

export async function selectRun(runId: string): Promise<void> {
  const epoch = (runSelectionEpoch += 1);
  try {
    const run = await readRun(runId);
    if (epoch !== runSelectionEpoch) return;
    if (run) showRun(run);
    // It has been removed meanwhile, and so the list has changed.
    else await loadRunHistory();
  } catch (error) {
    if (epoch === runSelectionEpoch) showError(error);
  }
}

/**
 * Removes a run for good. Answers whether it is gone. The host has none of a run that was stopped before
 * it had begun.
 */
export async function deleteRunHistoryItem(runId: string): Promise<boolean> {
  const { selectedWorkflow: workflowId } = useDesktopStore.getState();
  try {
    await window.orvantaDesktop.deleteLocalRunRecord(workflowId, runId);
  } catch (error) {
    showError(error);
    return false;
  }
  useDesktopStore.setState((state) => withoutRun(state, workflowId, runId));
  if (useDesktopStore.getState().selectedRun?.runId === runId) showRun(null);
  return true;
}

async function readRun(runId: string): Promise<LocalRunRecord | null> {
  const { selectedWorkflow: workflowId, localRunRecords } = useDesktopStore.getState();
  const known = localRunRecords[workflowId]?.find((run) => isRunRecordMatch(run, { runId }));
  if (known) return known;
  const stored = await window.orvantaDesktop.getLocalRunRecord(workflowId, runId);
  return normalizeWorkflowRunRecord(stored, workflowId, { allowLocalReportStored: true });
}

/** Shows the run, or none. */
export function showRun(run: LocalRunRecord | null): void {
  runSelectionEpoch += 1;
  useDesktopStore.setState({
    selectedRun: run,
    runOutputStatus: run?.status ?? "idle",
    output: run ? { type: "run", result: run } : { type: "empty" },
  });
}
