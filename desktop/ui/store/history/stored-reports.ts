/** The stored reports of runs, read from the host when the logs view asks for them. */
import { isStoredLocalRun, type LocalRunStorageReport } from "../../model/runs/index.ts";
import { useDesktopStore } from "../record/index.ts";

const readReports = () => useDesktopStore.getState().localRunStorageReports;

export async function ensureLocalRunStorageReport(projectId: string, runId: string): Promise<void> {
  const known = readReports()[projectId]?.[runId];
  const isStored = isStoredLocalRun(useDesktopStore.getState(), projectId, runId);
  if ((known && known.status !== "error") || !isStored) return;
  const loading: LocalRunStorageReport = { status: "loading" };
  showReport(projectId, runId, loading);
  const answer = await readReport(projectId, runId);
  // It may have been dropped meanwhile, and even be read once more.
  if (readReports()[projectId]?.[runId] === loading) showReport(projectId, runId, answer);
}

function showReport(projectId: string, runId: string, report: LocalRunStorageReport): void {
  const reports = readReports();
  useDesktopStore.setState({
    localRunStorageReports: {
      ...reports,
      [projectId]: { ...reports[projectId], [runId]: report },
    },
  });
}

async function readReport(projectId: string, runId: string): Promise<LocalRunStorageReport> {
  try {
    const stored = await window.orvantaDesktop.getLocalRunRecord(projectId, runId);
    return stored?.report ? { status: "ready", report: stored.report } : { status: "missing" };
  } catch {
    // The view offers to read it again.
    return { status: "error" };
  }
}

/** To be called when the run goes on or is gone: what is stored of it is no longer what was read. */
export function invalidateLocalRunStorageReport(projectId: string, runId: string): void {
  const reports = readReports();
  if (!reports[projectId]?.[runId]) return;
  const { [runId]: _dropped, ...others } = reports[projectId];
  useDesktopStore.setState({ localRunStorageReports: { ...reports, [projectId]: others } });
}

export function clearLocalRunStorageReports(): void {
  useDesktopStore.setState({ localRunStorageReports: {} });
}
