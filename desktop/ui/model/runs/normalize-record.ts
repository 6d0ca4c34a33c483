/** Reads the records of runs that the store or the server holds. */
import { isRecord, readNumber, readRawString } from "@orvanta/shared/json";
import { normalizeIsoString } from "@orvanta/shared/records";
import { createFallbackLocalRunReport, withWorkflowEntrypointSnapshot } from "./run-records.ts";
import type { LocalRunExternal, LocalRunRecord, RunReport } from "./types.ts";
import {
  isWorkflowExecutionReportWire,
  isWorkflowUserInputRequest,
  isWorkflowUserInputResolved,
} from "./wire.ts";

/** The statuses that a record tells itself; every other one is its report's. */
const RECORD_STATUSES: unknown[] = ["running", "waiting_for_input", "success", "failed", "aborted"];

export function normalizeWorkflowRunRecord(
  value: unknown,
  workflowId: string,
  { allowLocalReportStored = false }: { allowLocalReportStored?: boolean } = {},
): LocalRunRecord | null {
  if (!isRecord(value) || typeof value.runId !== "string") return null;
  const report = readReport(value, workflowId);
  const status = readStatus(value.status, report);
  const { args, external, pendingUserInput, resolvedUserInputs } = value;
  return {
    ...(value.interrupted === true && { interrupted: true }),
    runId: value.runId,
    workflowName: readRawString(value.workflowName) ?? workflowId,
    entrypointId: readRawString(value.entrypointId) ?? report.entrypointId,
    entrypointTitle: readRawString(value.entrypointTitle) ?? report.entrypointTitle,
    conversationId: readRawString(value.conversationId),
    target: readRawString(value.target) ?? "dev",
    resolvedTarget: readRawString(value.resolvedTarget) ?? "local",
    args: Array.isArray(args) ? args.map(String) : [],
    external: external as LocalRunExternal | undefined,
    status,
    createdAt: normalizeIsoString(value.createdAt),
    durationMs: readNumber(value.durationMs) ?? 0,
    exitCode: readNumber(value.exitCode) ?? (status === "success" ? 0 : 1),
    stdout: readRawString(value.stdout) ?? "",
    stderr: readRawString(value.stderr) ?? "",
    pendingUserInput: isWorkflowUserInputRequest(pendingUserInput)
      ? pendingUserInput
      : report.pendingUserInput,
    resolvedUserInputs: Array.isArray(resolvedUserInputs)
      ? resolvedUserInputs.filter(isWorkflowUserInputResolved)
      : report.resolvedUserInputs,
    report,
    ...(value.reportHydrated === false && { reportHydrated: false }),
    ...(value.hasLongLogs === true && { hasLongLogs: true }),
    ...(allowLocalReportStored && value.localReportStored === true && { localReportStored: true }),
  };
}

function readStatus(status: unknown, report: RunReport): string {
  if (status === "pending") return "running";
  return RECORD_STATUSES.includes(status) ? (status as string) : report.status;
}

/** A record without a report, such as a summary, gets one that says what the record says. */
function readReport(value: Record<string, unknown>, workflowId: string): RunReport {
  const entrypointId = readRawString(value.entrypointId);
  const entrypointTitle = readRawString(value.entrypointTitle);
  const { report } = value;
  if (isWorkflowExecutionReportWire(report)) {
    return withWorkflowEntrypointSnapshot(report, entrypointId, entrypointTitle);
  }
  const createdAt = normalizeIsoString(value.createdAt);
  const fallback = createFallbackLocalRunReport({
    workflowName: readRawString(value.workflowName) ?? workflowId,
    entrypointId,
    entrypointTitle,
    exitCode: readNumber(value.exitCode) ?? 1,
    stdout: readRawString(value.stdout) ?? "",
    stderr: readRawString(value.stderr) ?? "",
    startedAt: createdAt,
    endedAt: createdAt,
  });
  // An exit code does not tell that the time was up.
  return value.status === "timed_out" ? { ...fallback, status: "timed_out" } : fallback;
}

/** A list of stored records, without those that can't be read. */
export function normalizeStoredRuns(records: unknown, workflowId: string): LocalRunRecord[] {
  return (Array.isArray(records) ? records : []).flatMap(
    (record) =>
      normalizeWorkflowRunRecord(record, workflowId, { allowLocalReportStored: true }) ?? [],
  );
}

/** The stored records of every project, by workflow id. */
export function normalizeLocalRunRecords(value: unknown): Record<string, LocalRunRecord[]> {
  if (!isRecord(value)) return {};
  return Object.fromEntries(
    Object.entries(value)
      .map(([workflowId, records]): [string, LocalRunRecord[]] => [
        workflowId,
        normalizeStoredRuns(records, workflowId),
      ])
      .filter(([, records]) => records.length > 0),
  );
}
