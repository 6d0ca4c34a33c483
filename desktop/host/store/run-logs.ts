/**
 * What runs have printed. A long text stands in a table of its own: whoever lists the runs reads their
 * summaries, and would read every log with them.
 */
import type { DatabaseSync } from "node:sqlite";
import { isRecord, readRawString } from "@orvanta/shared/json";
import { parseJson } from "./columns.ts";
import type { LocalRunLogs } from "./types.ts";

/** A summary holds no longer log than this. */
const MAX_LOG_LENGTH = 1000;

/** A summary that is larger may be from the time when every log stood in it. */
export const MAX_SUMMARY_BYTES = 100_000;

/** The run with its logs where they fit into a summary, and apart from it otherwise. */
export function separateLogs<Run extends LocalRunLogs>(
  run: Run,
): { run: Run; logs?: LocalRunLogs } {
  const { stdout, stderr } = run;
  if (stdout.length + stderr.length <= MAX_LOG_LENGTH) return { run };
  return { run: { ...run, stdout: "", stderr: "" }, logs: { stdout, stderr } };
}

export function writeRunLogs(
  database: DatabaseSync,
  workflowId: string,
  runId: string,
  logs: LocalRunLogs | undefined,
): void {
  database
    .prepare("DELETE FROM local_run_logs WHERE workflow_id = ? AND run_id = ?")
    .run(workflowId, runId);
  if (!logs) return;
  database
    .prepare("INSERT INTO local_run_logs (workflow_id, run_id, stdout, stderr) VALUES (?, ?, ?, ?)")
    .run(workflowId, runId, logs.stdout, logs.stderr);
}

/** Takes the logs out of a stored summary that an older version has written, and answers its text. */
export function separateStoredLogs(
  database: DatabaseSync,
  workflowId: string,
  runId: string,
): unknown {
  const row = database
    .prepare("SELECT summary_json FROM local_runs WHERE workflow_id = ? AND run_id = ?")
    .get(workflowId, runId);
  const summary = parseJson(row?.summary_json);
  if (!isRecord(summary)) return undefined;
  const { run, logs } = separateLogs({
    ...summary,
    stdout: readRawString(summary.stdout) ?? "",
    stderr: readRawString(summary.stderr) ?? "",
  });
  // The arguments can be long as well.
  if (!logs) return row!.summary_json;
  const text = JSON.stringify(run);
  database
    .prepare("UPDATE local_runs SET summary_json = ? WHERE workflow_id = ? AND run_id = ?")
    .run(text, workflowId, runId);
  writeRunLogs(database, workflowId, runId, logs);
  return text;
}
