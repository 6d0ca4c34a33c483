import { isWorkflowRunStatusValue, type LiveRunRecord } from "@orvanta/shared/live-runs";
import type { LocalRunRecord } from "../store/types.ts";

/**
 * The record of a run that has ended, with what the user has read and its report leaves out: a report
 * lists finished outputs alone, and none where they would make it too long; a process that was killed
 * leaves no report.
 */
export function keepLiveOutputs(run: LocalRunRecord, live: LiveRunRecord): LocalRunRecord {
  const { report, status, exitCode } = run;
  if (!report) {
    const end = isWorkflowRunStatusValue(status) ? { status } : {};
    const runner = { ...live.report.runner, exitCode };
    return { ...run, report: { ...live.report, ...end, runner } };
  }
  const hasEndedWell = status === "success" || status === "waiting_for_input";
  const missing = live.report.outputs.filter(({ executionId }) =>
    // Only an output that still streams is known by its execution.
    executionId ? !hasEndedWell : report.outputs.length === 0,
  );
  if (missing.length === 0) return run;
  return { ...run, report: { ...report, outputs: [...report.outputs, ...missing] } };
}
