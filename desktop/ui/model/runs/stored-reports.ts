import type { LocalRunRecord, RunReport } from "./types.ts";

export type LocalRunStorageReport =
  | { status: "loading" }
  | { status: "ready"; report: RunReport }
  | { status: "missing" }
  | { status: "error" };

/** By workflow id and run id. */
export type LocalRunStorageReports = Record<string, Record<string, LocalRunStorageReport>>;

/** Only a run that is stored has a stored report. */
export function isStoredLocalRun(
  state: { localRunRecords: Record<string, LocalRunRecord[]> },
  workflowId: string,
  runId: string,
): boolean {
  const records = state.localRunRecords[workflowId] ?? [];
  return records.some((record) => record.runId === runId && record.localReportStored === true);
}
