import { findRuntimeEventRunRecord } from "../../model/runs/index.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { putRun } from "./put-run.ts";

/** Reads the whole logs of a run. Of long ones, the page has the end until somebody wants to see them. */
export async function loadRunLogs({ runId }: { runId: string }): Promise<void> {
  const { selectedWorkflow: workflowId } = useDesktopStore.getState();
  try {
    const logs = await window.orvantaDesktop.getLocalRunLogs(workflowId, runId);
    useDesktopStore.setState((state) => {
      const run = findRuntimeEventRunRecord(state, workflowId, { runId });
      if (!logs || !run) return {};
      return putRun(state, { workflowId }, { ...run, ...logs, hasLongLogs: undefined });
    });
  } catch (error) {
    showError(error);
  }
}
