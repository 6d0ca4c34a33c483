import { isRunRecordMatch } from "../../model/runs/index.ts";
import { dismissError, showError, useDesktopStore } from "../record/index.ts";

/** Reads the whole logs of the shown run. Of long ones it has the end until somebody wants to see them. */
export async function loadRunLogs({ runId }: { runId: string }): Promise<void> {
  const { selectedWorkflow } = useDesktopStore.getState();
  dismissError();
  try {
    const logs = await window.orvantaDesktop.getLocalRunLogs(selectedWorkflow, runId);
    useDesktopStore.setState(({ selectedRun }) =>
      logs && selectedRun && isRunRecordMatch(selectedRun, { runId })
        ? { selectedRun: { ...selectedRun, ...logs, hasLongLogs: undefined } }
        : {},
    );
  } catch (error) {
    showError(error);
  }
}
