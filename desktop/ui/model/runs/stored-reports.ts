/**
 * Which answers for a stored report still count. Whoever asks notes the session's epoch and the run's
 * generation first, and drops the answer when either has moved on.
 */
import type { CompactWorkflowExecutionReport } from "../../../host/store/index.ts";
import type { LocalRunRecord } from "./types.ts";

export type LocalRunStorageReport =
  | { status: "loading" }
  | { status: "ready"; report: CompactWorkflowExecutionReport }
  | { status: "missing" }
  | { status: "error" };

/** By workflow id and run id. */
export type LocalRunStorageReports = Record<string, Record<string, LocalRunStorageReport>>;

const localRunStorageReportGenerations = new Map<string, number>();
let localRunStorageReportSessionEpoch = 0;

function createKey(workflowId: string, runId: string): string {
  return `${workflowId}\0${runId}`;
}

export function readLocalRunStorageReportSessionEpoch(): number {
  return localRunStorageReportSessionEpoch;
}

export function readLocalRunStorageReportGeneration(workflowId: string, runId: string): number {
  return localRunStorageReportGenerations.get(createKey(workflowId, runId)) ?? 0;
}

export function invalidateLocalRunStorageReportGeneration(workflowId: string, runId: string): void {
  const generation = readLocalRunStorageReportGeneration(workflowId, runId);
  localRunStorageReportGenerations.set(createKey(workflowId, runId), generation + 1);
}

export function invalidateLocalRunStorageReportsForWorkflow(
  reports: LocalRunStorageReports,
  workflowId: string,
): void {
  for (const runId of Object.keys(reports[workflowId] ?? {})) {
    invalidateLocalRunStorageReportGeneration(workflowId, runId);
  }
}

export function clearLocalRunStorageReportRequestState(): void {
  localRunStorageReportSessionEpoch += 1;
  localRunStorageReportGenerations.clear();
}

export function removeLocalRunStorageReportEntry(
  reports: LocalRunStorageReports,
  workflowId: string,
  runId: string,
): LocalRunStorageReports {
  if (!reports[workflowId]?.[runId]) return reports;
  const { [workflowId]: changed, ...others } = reports;
  const { [runId]: _removed, ...kept } = changed!;
  return Object.keys(kept).length > 0 ? { ...reports, [workflowId]: kept } : others;
}

/** Only a run that is stored has a stored report. */
export function isStoredLocalRun(
  state: { localRunRecords: Record<string, LocalRunRecord[]> },
  workflowId: string,
  runId: string,
): boolean {
  const records = state.localRunRecords[workflowId] ?? [];
  return records.some((record) => record.runId === runId && record.localReportStored === true);
}
