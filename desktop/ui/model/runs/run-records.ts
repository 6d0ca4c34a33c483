/** The records that the page makes itself: at the start of a run, and where no report ends it. */
import { translateDesktop } from "@orvanta/shared/i18n";
import {
  createInMemoryLocalRunRecord,
  finalizeRunningOutputPayload,
  finalizeRunningRuntimeNodes,
  finalizeRunningTimers,
} from "@orvanta/shared/live-runs";
import { measureDuration, readCurrentTime } from "@orvanta/shared/records";
import type { LocalRunRecord, RunnerReport, RunReport, WorkflowRunStatus } from "./types.ts";

/** For a run whose request failed, so that no report will come. */
export function createFailedLocalRunRecord(
  record: LocalRunRecord,
  end: { status: WorkflowRunStatus; errMessage: string; endedAt: string },
): LocalRunRecord {
  const { status, errMessage, endedAt } = end;
  // The message serves as `stderr` of both the record and its runner, so that views which read
  // either one find it.
  const failed = endRecord(record, { status, endedAt, exitCode: 1, stderr: errMessage });
  const error = { type: "workflow_execution", message: errMessage };
  // `endRecord` does not touch `report.result`, so the error is put in afterwards.
  return { ...failed, report: { ...failed.report, result: { ok: false, error } } };
}

/** For a run that the user stops: it is over at once, whatever its process still does. */
export function createCancelledLocalRunRecord(
  record: LocalRunRecord,
  { endedAt = readCurrentTime(), message = "" }: { endedAt?: string; message?: string } = {},
): LocalRunRecord {
  // A message of blanks alone counts as none and gives way to the translated text.
  const stderr = message.trim() || translateDesktop("runCancelled");
  const aborted = endRecord(record, { status: "aborted", endedAt, exitCode: 499, stderr });
  // `endRecord` closes nodes and timers but no outputs; without this step an output could still
  // read as running in a run that is over.
  const outputs = aborted.report.outputs.map((entry) => ({
    ...entry,
    output: finalizeRunningOutputPayload(entry.output),
  }));
  return { ...aborted, report: { ...aborted.report, outputs } };
}

/**
 * Writes the same end into the record and into its report, so that status, duration and exit code
 * agree in both. The input record is not changed.
 */
function endRecord(
  record: LocalRunRecord,
  end: { status: WorkflowRunStatus; endedAt: string; exitCode: number; stderr: string },
): LocalRunRecord {
  const { status, endedAt, exitCode, stderr } = end;
  const durationMs = measureDuration(record.createdAt, endedAt, record.durationMs);
  const { report } = record;
  // What the runner has told so far, such as `stdout`, stays; only the exit code and `stderr` are
  // replaced.
  const runner: RunnerReport = { ...report.runner, exitCode, stderr };
  const nodes = finalizeRunningRuntimeNodes(report.nodes, status, endedAt);
  const timers = finalizeRunningTimers(report.timers ?? [], endedAt);
  // The copied record comes first, so that the fields of the end override its own.
  return {
    ...createInMemoryLocalRunRecord(record),
    status,
    durationMs,
    exitCode,
    stderr,
    report: { ...report, status, endedAt, durationMs, runner, nodes, timers },
  };
}

export function withWorkflowEntrypointSnapshot(
  report: RunReport,
  entrypointId?: string,
  entrypointTitle?: string,
): RunReport {
  // With nothing to add the same object comes back. Otherwise only null or undefined fields are
  // filled: what the report already says wins.
  if (!entrypointId && !entrypointTitle) return report;
  return {
    ...report,
    entrypointId: report.entrypointId ?? entrypointId,
    entrypointTitle: report.entrypointTitle ?? entrypointTitle,
  };
}
