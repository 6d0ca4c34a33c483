/** Reads the records of runs that the store or the server holds. */
import { isRecord, readNumber, readRawString } from "@orvanta/shared/json";
import { readScheduleSourceFromLocalRun, withRunReport } from "@orvanta/shared/live-runs";
import { normalizeIsoString } from "@orvanta/shared/records";
import { withWorkflowEntrypointSnapshot } from "./run-records.ts";
import type { LocalRunExternal, LocalRunRecord, RunReport } from "./types.ts";
import {
  isWorkflowExecutionReportWire,
  isWorkflowUserInputRequest,
  isWorkflowUserInputResolved,
} from "./wire.ts";

/** The statuses that a record tells itself; every other one is its report's. */
const RECORD_STATUSES = ["running", "waiting_for_input", "success", "failed", "aborted"];

/**
 * Turns a value of unknown shape into a record. Only an object with a string runId is accepted;
 * other missing fields get defaults or are taken from the report. The localReportStored flag
 * survives only if the caller allows it, as the readers of stored runs do.
 */
export function normalizeWorkflowRunRecord(
  value: unknown,
  workflowId: string,
  { allowLocalReportStored = false }: { allowLocalReportStored?: boolean } = {},
): LocalRunRecord | null {
  if (!isRecord(value) || typeof value.runId !== "string") return null;
  const { args, external, report: told, pendingUserInput, resolvedUserInputs } = value;
  // The report has to pass its check or is given as null. A missing status or exit code gets a
  // provisional value here, and both are settled below once the report is known.
  const run = withRunReport({
    runId: value.runId,
    workflowName: readRawString(value.workflowName) ?? workflowId,
    entrypointId: readRawString(value.entrypointId),
    entrypointTitle: readRawString(value.entrypointTitle),
    conversationId: readRawString(value.conversationId),
    target: readRawString(value.target) ?? "dev",
    resolvedTarget: readRawString(value.resolvedTarget) ?? "local",
    args: Array.isArray(args) ? args.map(String) : [],
    external: external as LocalRunExternal | undefined,
    status: readRawString(value.status) ?? "",
    createdAt: normalizeIsoString(value.createdAt),
    durationMs: readNumber(value.durationMs) ?? 0,
    exitCode: readNumber(value.exitCode) ?? 1,
    stdout: readRawString(value.stdout) ?? "",
    stderr: readRawString(value.stderr) ?? "",
    report: isWorkflowExecutionReportWire(told) ? told : null,
  });
  const clientRequestId = readRawString(value.clientRequestId);
  // Has to come before the status and the entrypoint fields, which fall back on this report.
  const report = withWorkflowEntrypointSnapshot(run.report, run.entrypointId, run.entrypointTitle);
  const status = readStatus(run.status, report);
  // Fields written after the spread of run replace its own. The exit code is read from the value
  // again because run already holds the default 1: a success without a code must give 0.
  // reportHydrated is kept only when false, the one value that makes hydrateLocalRunRecordIfNeeded
  // load the whole record.
  return {
    ...(value.interrupted === true && { interrupted: true }),
    ...run,
    ...readScheduleSourceFromLocalRun(value),
    ...(clientRequestId && { clientRequestId }),
    entrypointId: run.entrypointId ?? report.entrypointId,
    entrypointTitle: run.entrypointTitle ?? report.entrypointTitle,
    status,
    exitCode: readNumber(value.exitCode) ?? (status === "success" ? 0 : 1),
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

/**
 * A pending run counts as running. A status outside the list, such as timed_out or an empty one,
 * gives way to that of the report.
 */
function readStatus(status: string, report: RunReport): string {
  if (status === "pending") return "running";
  return RECORD_STATUSES.includes(status) ? status : report.status;
}

/** A list of stored records, without those that can't be read. */
export function normalizeStoredRuns(records: unknown, workflowId: string): LocalRunRecord[] {
  // Anything but an array gives an empty list, and a null from an unreadable record becomes an
  // empty array that flatMap drops.
  return (Array.isArray(records) ? records : []).flatMap(
    (record) =>
      normalizeWorkflowRunRecord(record, workflowId, { allowLocalReportStored: true }) ?? [],
  );
}

/** The stored records of every project, by workflow id. */
export function normalizeLocalRunRecords(value: unknown): Record<string, LocalRunRecord[]> {
  if (!isRecord(value)) return {};
  // A project without a readable run gets no entry, so looking it up gives undefined and not an
  // empty list.
  return Object.fromEntries(
    Object.entries(value)
      .map(([workflowId, records]): [string, LocalRunRecord[]] => [
        workflowId,
        normalizeStoredRuns(records, workflowId),
      ])
      .filter(([, records]) => records.length > 0),
  );
}
