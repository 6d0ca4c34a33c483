/** The drawer beside a run, which shows its diagram or its logs. */
import {
  clearLocalRunStorageReports,
  ensureLocalRunStorageReport,
  selectRun,
} from "../history/index.ts";
import { useDesktopStore, type DesktopState } from "../record/index.ts";
import { setWorkspacePanelHidden, setWorkspacePanelWidth } from "./panels.ts";

export type DiagnosticView = "diagram" | "logs";

export interface OpenDiagnosticOptions {
  /** The shown run when absent. */
  runId?: string;
  /** Whether the drawer closes when it shows just this already. */
  toggle?: boolean;
}

export async function openWorkspaceDiagnostic(
  view: DiagnosticView,
  { runId, toggle = false }: OpenDiagnosticOptions = {},
): Promise<void> {
  const readShownRunId = () => useDesktopStore.getState().selectedRun?.runId;
  if (runId !== undefined && runId !== readShownRunId()) {
    await selectRun(runId, { revealHistory: false });
    if (runId !== readShownRunId()) return;
  }
  changeDrawer(({ workspaceDiagnostic: drawer, selectedRun }) => {
    const isShown =
      !drawer.hidden && drawer.view === view && (runId === undefined || drawer.runId === runId);
    return toggle && isShown
      ? { hidden: true }
      : { view, runId: runId ?? selectedRun?.runId, hidden: false };
  });
  const { workspaceDiagnostic, selectedWorkflow } = useDesktopStore.getState();
  if (workspaceDiagnostic.hidden || view !== "logs") clearLocalRunStorageReports();
  else if (workspaceDiagnostic.runId) {
    await ensureLocalRunStorageReport(selectedWorkflow, workspaceDiagnostic.runId);
  }
}

export function closeWorkspaceDiagnostic(): void {
  clearLocalRunStorageReports();
  changeDrawer(() => ({ hidden: true }));
}

export function setWorkspaceDiagnosticWidth(width: number): void {
  setWorkspacePanelWidth("diagnostics", width);
  changeDrawer(({ workspaceLayout }) => ({ width: workspaceLayout.diagnostics.width }));
}

export function setWorkspaceDiagnosticHidden(hidden: boolean): void {
  setWorkspacePanelHidden("diagnostics", hidden);
  if (hidden) clearLocalRunStorageReports();
  changeDrawer(() => ({ hidden }));
}

export async function setExecutionWorkspaceTab(
  tab: DesktopState["executionWorkspaceTab"],
): Promise<void> {
  useDesktopStore.setState({ executionWorkspaceTab: tab });
  if (tab === "diagram") await openWorkspaceDiagnostic("diagram");
}

function changeDrawer(
  read: (state: DesktopState) => Partial<DesktopState["workspaceDiagnostic"]>,
): void {
  useDesktopStore.setState((state) => ({
    workspaceDiagnostic: { ...state.workspaceDiagnostic, ...read(state) },
  }));
}
