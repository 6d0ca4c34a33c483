/** What a page gets of runs that have ended: each part once, and long logs only when it asks for them. */
import type { LocalRunLogs, LocalRunRecord } from "../store/types.ts";
import type { LocalRunAnswer, LocalRunResult } from "./types.ts";

/** More than a failure has to say. */
const MAX_LOG_LENGTH = 10_000;

export function withShortLogs<Run extends LocalRunRecord | null>(run: Run): Run {
  if (!run) return run;
  const logs = shortenLogs(run);
  return logs ? { ...run, ...logs, hasLongLogs: true } : run;
}

function shortenLogs({ stdout, stderr }: LocalRunLogs): LocalRunLogs | undefined {
  if (Math.max(stdout.length, stderr.length) <= MAX_LOG_LENGTH) return undefined;
  return { stdout: stdout.slice(-MAX_LOG_LENGTH), stderr: stderr.slice(-MAX_LOG_LENGTH) };
}

export function createLocalRunAnswer(result: LocalRunResult): LocalRunAnswer {
  const { runRecord, ...outcome } = result;
  if (!runRecord) return outcome;
  const { stdout, stderr, report, ...record } = withShortLogs(runRecord);
  const hasOwnReport = report !== outcome.report;
  return { ...outcome, stdout, stderr, runRecord: { ...record, ...(hasOwnReport && { report }) } };
}
