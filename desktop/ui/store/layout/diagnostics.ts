/** The drawer beside a run, which shows the selected one: its diagram or its logs. */
import {
  clearLocalRunStorageReports,
  ensureLocalRunStorageReport,
  selectRun,
} from "../history/index.ts";
import {
  useDesktopStore,
  type DesktopState,
  type WorkspaceDiagnosticView,
} from "../record/index.ts";
import { setWorkspacePanelHidden, setWorkspacePanelWidth } from "./panels.ts";

export interface OpenDiagnosticOptions {
  /** The selected run when absent. */
  runId?: string;
  /** Whether the drawer closes when it shows just this already. */
  toggle?: boolean;
}

/** What the drawer shows, unless it is hidden. */
export function readShownDiagnostic({
  workspaceDiagnostic,
  workspaceLayout,
}: DesktopState): WorkspaceDiagnosticView | null {
  return workspaceLayout.diagnostics.hidden ? null : workspaceDiagnostic;
}

export async function openWorkspaceDiagnostic(
  view: WorkspaceDiagnosticView,
  { runId, toggle = false }: OpenDiagnosticOptions = {},
): Promise<void> {
  const readSelectedRunId = () => useDesktopStore.getState().selectedRun?.runId;
  const isSelected = runId === undefined || runId === readSelectedRunId();
  if (!isSelected) {
    await selectRun(runId, { revealHistory: false });
    if (runId !== readSelectedRunId()) return;
  }
  const state = useDesktopStore.getState();
  if (toggle && isSelected && readShownDiagnostic(state) === view) {
    setWorkspaceDiagnosticHidden(true);
    return;
  }
  useDesktopStore.setState({ workspaceDiagnostic: view });
  setWorkspacePanelHidden("diagnostics", false);
  if (view !== "logs") clearLocalRunStorageReports();
  else if (state.selectedRun) {
    await ensureLocalRunStorageReport(state.selectedWorkflow, state.selectedRun.runId);
  }
}

export function closeWorkspaceDiagnostic(): void {
  setWorkspaceDiagnosticHidden(true);
}

export function setWorkspaceDiagnosticWidth(width: number): void {
  setWorkspacePanelWidth("diagnostics", width);
}

/** The stored reports are forgotten with the logs: they may be large, and the next opening reads them again. */
export function setWorkspaceDiagnosticHidden(hidden: boolean): void {
  setWorkspacePanelHidden("diagnostics", hidden);
  if (hidden) clearLocalRunStorageReports();
}
