/**
 * `LocalRunRecord` names two things: the record that the host stores, whose process may have left no report, and the
 * one that the page shows, here `LiveRunRecord`, which always has one. This leads from the first to the second.
 */
import { measureDuration } from "../../records/index.ts";
import type { LiveRunRecord, LocalRunRecord, RunReport } from "../types.ts";
import { createLiveLocalRunRecord } from "./create-record.ts";
import { isRunOpen } from "./status.ts";

/** A record without a report, such as a summary, gets one that says what the record says. */
export function withRunReport(run: LocalRunRecord): LiveRunRecord {
  if (run.report) return { ...run, report: run.report };
  const { createdAt } = run;
  if (isRunOpen(run)) {
    const { report } = createLiveLocalRunRecord({ ...run, startedAt: createdAt });
    return { ...run, report };
  }
  const report = createFallbackLocalRunReport({ ...run, startedAt: createdAt, endedAt: createdAt });
  // An exit code does not tell that the time was up.
  return {
    ...run,
    report: run.status === "timed_out" ? { ...report, status: "timed_out" } : report,
  };
}

interface FallbackReportOptions {
  workflowName: string;
  entrypointId?: string;
  entrypointTitle?: string;
  exitCode: number;
  stdout: string;
  stderr: string;
  startedAt: string;
  endedAt: string;
  cancelled?: boolean;
}

/** Stands in where a process ended without a report: its exit code is all that is known. */
export function createFallbackLocalRunReport(options: FallbackReportOptions): RunReport {
  const { exitCode, stdout, stderr, startedAt, endedAt } = options;
  const printed = stderr.trim() || stdout.trim();
  const errMessage = printed || `Local workflow exited with ${exitCode}.`;
  return {
    runId: `local-${Date.now().toString(36)}`,
    workflowName: options.workflowName,
    entrypointId: options.entrypointId,
    entrypointTitle: options.entrypointTitle,
    status: options.cancelled ? "aborted" : exitCode === 0 ? "success" : "failed",
    startedAt,
    endedAt,
    durationMs: measureDuration(startedAt, endedAt, 0),
    definedNodes: [],
    registry: [],
    result: {
      ok: true,
      data: { errCode: exitCode, errMessage: exitCode === 0 ? "" : errMessage, output: null },
    },
    nodes: [],
    outputs: [],
    runner: { exitCode, stdout, stderr, target: "dev", resolvedTarget: "local" },
  };
}
