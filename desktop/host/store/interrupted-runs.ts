/** Runs that were still open when their process, or the whole desktop, had gone. */
import type { DatabaseSync } from "node:sqlite";
import { isRecord, readFilledString } from "@orvanta/shared/json";
import { getLocalRunRecord, writeLocalRun } from "./local-runs.ts";
import { INTERRUPTED_RUN_MESSAGE } from "./run-records.ts";
import { IS_OPEN_RUN } from "./schema.ts";
import type { LocalRunRecord, LocalRunReport } from "./types.ts";

const INTERRUPTED_EXIT_CODE = 499;

/** Whoever hasn't answered by then has let it be. */
const MAX_WAIT_MS = 30 * 24 * 60 * 60_000;

/**
 * Marks the runs that are still open as interrupted, and answers how many. One that waits for the user needs no
 * process and stays open, and so do other scheduled runs unless they are asked for.
 */
export function recoverInterruptedLocalRuns(
  database: DatabaseSync,
  interruptedAt: string = new Date().toISOString(),
  { includeScheduledRuns = false }: { includeScheduledRuns?: boolean } = {},
): number {
  const openRuns = database
    .prepare(
      `SELECT workflow_id, run_id FROM local_runs WHERE ${IS_OPEN_RUN} ORDER BY created_at, run_id`,
    )
    .all();
  let recovered = 0;
  for (const { workflow_id, run_id } of openRuns) {
    const workflowId = String(workflow_id);
    const run = getLocalRunRecord(database, workflowId, String(run_id));
    if (!run) continue;
    if (run.source === "schedule") {
      if (run.status === "waiting_for_input" || !includeScheduledRuns) continue;
    } else if (canBeAnswered(run, interruptedAt)) {
      continue;
    }
    writeLocalRun(database, workflowId, createInterruptedLocalRunRecord(run, interruptedAt));
    recovered += 1;
  }
  return recovered;
}

/** What a conversation has asked can't: its message doesn't go on in another process. */
function canBeAnswered(run: LocalRunRecord, now: string): boolean {
  const { status, pendingUserInput, conversationId, createdAt } = run;
  if (status !== "waiting_for_input" || !pendingUserInput || conversationId) return false;
  return Date.parse(now) - Date.parse(createdAt) < MAX_WAIT_MS;
}

function createInterruptedLocalRunRecord(
  run: LocalRunRecord,
  interruptedAt: string,
): LocalRunRecord {
  const { pendingUserInput: _question, ...record } = run;
  const reported: Record<string, unknown> = isRecord(run.report) ? run.report : {};
  const { pendingUserInput: _reported, ...report } = reported;
  const runner = isRecord(report.runner) ? report.runner : {};
  const startedAt = typeof report.startedAt === "string" ? report.startedAt : run.createdAt;
  const elapsed = Date.parse(interruptedAt) - Date.parse(startedAt);
  const durationMs = Number.isNaN(elapsed) ? run.durationMs : Math.max(elapsed, 0);
  const end = { status: "aborted", durationMs };
  return {
    ...record,
    ...end,
    interrupted: true,
    exitCode: INTERRUPTED_EXIT_CODE,
    stderr: describeEnd(run.stderr),
    report: {
      ...report,
      ...end,
      endedAt: interruptedAt,
      runner: {
        ...runner,
        exitCode: INTERRUPTED_EXIT_CODE,
        stderr: describeEnd(runner.stderr),
      },
    } as LocalRunReport,
  };
}

/** What the run itself has said goes before the message. */
function describeEnd(stderr: unknown): string {
  return readFilledString(stderr) ?? INTERRUPTED_RUN_MESSAGE;
}
