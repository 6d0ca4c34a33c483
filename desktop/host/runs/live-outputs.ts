import type { LiveRunRecord } from "@orvanta/shared/live-runs";
import type { LocalRunRecord, LocalRunReport } from "../store/types.ts";

/**
 * The record of a run that has ended, with what the user has read and its report leaves out: a report
 * lists finished outputs alone, and a process that was killed leaves none.
 */
export function keepLiveOutputs(run: LocalRunRecord, live: LiveRunRecord): LocalRunRecord {
  const { report, status, createdAt, durationMs, exitCode } = run;
  // It has told nothing, not even its id.
  if (live.runId !== run.runId) return run;
  if (!report) {
    const endedAt = new Date(Date.parse(createdAt) + durationMs).toISOString();
    const runner = { ...live.report.runner, exitCode };
    const ended = { ...live.report, status, endedAt, durationMs, runner };
    return { ...run, report: ended as LocalRunReport };
  }
  if (status === "success" || status === "waiting_for_input") return run;
  // Only an output that still streams is known by its execution.
  const unfinished = live.report.outputs.filter(({ executionId }) => executionId);
  if (unfinished.length === 0) return run;
  return { ...run, report: { ...report, outputs: [...report.outputs, ...unfinished] } };
}
