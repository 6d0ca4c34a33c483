/** The stored reports of runs, read from the host when the logs view asks for them. */
import {
  clearLocalRunStorageReportRequestState,
  invalidateLocalRunStorageReportGeneration,
  isStoredLocalRun,
  readLocalRunStorageReportGeneration,
  readLocalRunStorageReportSessionEpoch,
  removeLocalRunStorageReportEntry,
  type LocalRunStorageReport,
} from "../../model/runs/index.ts";
import { useDesktopStore } from "../record/index.ts";

export async function ensureLocalRunStorageReport(projectId: string, runId: string): Promise<void> {
  const state = useDesktopStore.getState();
  const known = state.localRunStorageReports[projectId]?.[runId];
  if ((known && known.status !== "error") || !isStoredLocalRun(state, projectId, runId)) return;
  const readMarkers = () =>
    `${readLocalRunStorageReportSessionEpoch()} ${readLocalRunStorageReportGeneration(projectId, runId)}`;
  const markers = readMarkers();
  const show = (report: LocalRunStorageReport) =>
    useDesktopStore.setState(({ localRunStorageReports: reports }) => ({
      localRunStorageReports: {
        ...reports,
        [projectId]: { ...reports[projectId], [runId]: report },
      },
    }));

  show({ status: "loading" });
  const answer = await readReport(projectId, runId);
  if (markers === readMarkers()) show(answer);
}

async function readReport(projectId: string, runId: string): Promise<LocalRunStorageReport> {
  try {
    const stored = await window.orvantaDesktop.getLocalRunStorageReport(projectId, runId);
    return stored ? { status: "ready", report: stored.report } : { status: "missing" };
  } catch {
    // The view offers to read it again.
    return { status: "error" };
  }
}

/** To be called when the run goes on or is gone: what is stored of it is no longer what was read. */
export function invalidateLocalRunStorageReport(projectId: string, runId: string): void {
  const { localRunStorageReports } = useDesktopStore.getState();
  if (!localRunStorageReports[projectId]?.[runId]) return;
  invalidateLocalRunStorageReportGeneration(projectId, runId);
  useDesktopStore.setState({
    localRunStorageReports: removeLocalRunStorageReportEntry(
      localRunStorageReports,
      projectId,
      runId,
    ),
  });
}

export function clearLocalRunStorageReports(): void {
  clearLocalRunStorageReportRequestState();
  useDesktopStore.setState({ localRunStorageReports: {} });
}
