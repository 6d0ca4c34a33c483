import type { LocalRunRecord, LocalRunReport } from "../store/types.ts";

/**
 * The record of a run that has ended, with what its last live snapshot holds and its report leaves out:
 * a report lists finished outputs alone, and a process that was killed leaves none. What the user has
 * read until then is not lost.
 */
export function keepLiveOutputs(
  run: LocalRunRecord,
  readSnapshot: () => LocalRunRecord | null,
): LocalRunRecord {
  const { report, status, createdAt, durationMs, exitCode, stdout, stderr } = run;
  if (report && (status === "success" || status === "waiting_for_input")) return run;
  const live = readSnapshot();
  if (live?.status !== "running" || !live.report) return run;
  if (!report) {
    const endedAt = new Date(Date.parse(createdAt) + durationMs).toISOString();
    const runner = { ...live.report.runner, exitCode, stdout, stderr };
    const ended = { ...live.report, status, endedAt, durationMs, runner };
    return { ...run, report: ended as LocalRunReport };
  }
  // Only an output that still streams is known by its execution.
  const unfinished = (live.report.outputs ?? []).filter((output) => "executionId" in output);
  return { ...run, report: { ...report, outputs: [...report.outputs, ...unfinished] } };
}
