/** The history of local runs: the newest of every workflow and those that are open, each with its report. */
import type { DatabaseSync } from "node:sqlite";
import { normalizeLimit, parseJson, readTextColumn, type Row } from "./columns.ts";
import {
  createReportEnvelope,
  isCompactWorkflowExecutionReport,
  type CompactWorkflowExecutionReport,
} from "./compact-reports/index.ts";
import { transaction } from "./database.ts";
import { deleteFileRefs, releaseFileRefs } from "./file-cleanup.ts";
import { collectWorkflowFileReferences } from "./file-references.ts";
import { MAX_SUMMARY_BYTES, separateLogs, separateStoredLogs, writeRunLogs } from "./run-logs.ts";
import {
  createRunSummaryText,
  isTerminalRunStatus,
  normalizeRunRecord,
  parseRunRecord,
  parseRunSummary,
} from "./run-records.ts";
import { endFireOfDeletedRun } from "./schedule-fires.ts";
import { IS_OPEN_RUN, readSummaryField } from "./schema.ts";
import type { LocalRunLogs, LocalRunRecord, LocalRunSummary } from "./types.ts";
import { writeFileRef } from "./workflow-files.ts";

/** Schedules are counted apart: they run so often that the runs that the user has started would soon be gone. */
export const MAX_RUNS_PER_WORKFLOW = 100;
/** However often the project's other schedules run. */
const MIN_RUNS_PER_SCHEDULE = 12;
const MAX_RUNS_PER_SNAPSHOT_WORKFLOW = 20;

const NEWEST_FIRST = "ORDER BY created_at DESC, run_id DESC";

const IS_OF_SCHEDULE = `${readSummaryField("source")} IS 'schedule'`;
const SCHEDULE_ID = readSummaryField("scheduleId");

/** Stores a run and answers it as it reads back. */
export function upsertLocalRunRecord(
  database: DatabaseSync,
  workflowId: string,
  record: Partial<LocalRunRecord>,
): LocalRunRecord {
  const run = normalizeRunRecord(record, workflowId);
  const { summary, report } = writeLocalRun(database, workflowId, run);
  const { stdout, stderr } = run;
  return { ...parseRunRecord(summary, report.toString(), workflowId)!, stdout, stderr };
}

/**
 * Stores a snapshot of a run that is still going on. False for one that comes late: the run is known to
 * have ended, or to wait with a question that the snapshot has no answer to.
 */
export function upsertLiveLocalRunRecord(
  database: DatabaseSync,
  workflowId: string,
  record: Partial<LocalRunRecord>,
): boolean {
  const run = normalizeRunRecord(record, workflowId);
  const stored = database
    .prepare("SELECT summary_json FROM local_runs WHERE workflow_id = ? AND run_id = ?")
    .get(workflowId, run.runId);
  const summary = parseRunSummary(stored?.summary_json, workflowId);
  if (summary && isTerminalRunStatus(summary.status)) return false;
  const question = summary?.pendingUserInput?.requestId;
  const answers = run.resolvedUserInputs ?? [];
  if (question && !answers.some(({ requestId }) => requestId === question)) return false;
  writeLocalRun(database, workflowId, run);
  return true;
}

/** Answers what was stored: the JSON texts of the summary and of the report's envelope. */
export function writeLocalRun(
  database: DatabaseSync,
  workflowId: string,
  run: LocalRunRecord,
): { summary: string; report: Buffer } {
  if (run.reportHydrated === false) {
    throw new Error("Cannot persist a local run summary without its report.");
  }
  const separated = separateLogs(run);
  const summary = createRunSummaryText(separated.run);
  const report = createReportEnvelope(run.report);
  transaction(database, () => {
    database
      .prepare(
        `INSERT INTO local_runs
          (workflow_id, run_id, summary_json, report_json, status, conversation_id, created_at, updated_at)
          VALUES (?, ?, ?, CAST(? AS TEXT), ?, ?, ?, ?)
          ON CONFLICT (workflow_id, run_id) DO UPDATE SET
            summary_json = excluded.summary_json, report_json = excluded.report_json,
            status = excluded.status, conversation_id = excluded.conversation_id,
            created_at = excluded.created_at, updated_at = excluded.updated_at`,
      )
      .run(
        workflowId,
        run.runId,
        summary,
        report,
        run.status,
        run.conversationId ?? null,
        run.createdAt,
        new Date().toISOString(),
      );
    writeRunLogs(database, workflowId, run.runId, separated.logs);
    replaceRunFileRefs(database, workflowId, run);
    trimLocalRuns(database, workflowId, run.source === "schedule");
  });
  return { summary, report };
}

function replaceRunFileRefs(database: DatabaseSync, workflowId: string, run: LocalRunRecord): void {
  deleteFileRefs(database, { workflowId, kinds: ["run"], refId: run.runId });
  for (const reference of collectWorkflowFileReferences([...run.args, run.external, run.report])) {
    if (reference.storage !== "local") continue;
    const conversationId = reference.conversationId ?? run.conversationId;
    writeFileRef(database, {
      file: { ...reference, workflowId: reference.workflowId ?? workflowId, conversationId },
      kind: "run",
      refId: run.runId,
      workflowId,
      conversationId,
      runId: run.runId,
    });
  }
}

/**
 * A run goes when so many newer ones have begun since its end. What goes on or waits stays however old it is,
 * and the report of a long run doesn't go in the moment in which it comes.
 */
function trimLocalRuns(database: DatabaseSync, workflowId: string, areOfSchedules: boolean): void {
  const [oldest, ...surplus] = database
    .prepare(
      `SELECT run_id, created_at, summary_json FROM local_runs
        WHERE workflow_id = ? AND (${IS_OF_SCHEDULE}) = ? ${NEWEST_FIRST} LIMIT -1 OFFSET ?`,
    )
    .all(workflowId, areOfSchedules ? 1 : 0, MAX_RUNS_PER_WORKFLOW - 1);
  if (surplus.length === 0) return;
  const newestOfSchedules = readNewestOfSchedules(database, workflowId);
  for (const { run_id, summary_json } of surplus) {
    const run = parseRunSummary(summary_json, workflowId);
    const isKept =
      run &&
      (!isTerminalRunStatus(run.status) ||
        readEndTime(run) > Date.parse(String(oldest!.created_at)) ||
        newestOfSchedules.has(run_id));
    if (!isKept) deleteRun(database, workflowId, String(run_id));
  }
}

/** The ids of the runs that each schedule keeps as long as it exists. */
function readNewestOfSchedules(database: DatabaseSync, workflowId: string): Set<unknown> {
  const rows = database
    .prepare(
      `SELECT run_id FROM (
          SELECT run_id, row_number() OVER (PARTITION BY ${SCHEDULE_ID} ${NEWEST_FIRST}) AS place
          FROM local_runs WHERE workflow_id = ? AND ${IS_OF_SCHEDULE}
            AND ${SCHEDULE_ID} IN (SELECT schedule_id FROM workflow_schedules)
        ) WHERE place <= ?`,
    )
    .all(workflowId, MIN_RUNS_PER_SCHEDULE);
  return new Set(rows.map(({ run_id }) => run_id));
}

function readEndTime({ createdAt, durationMs }: LocalRunSummary): number {
  return Date.parse(createdAt) + durationMs;
}

export function deleteLocalRunRecord(
  database: DatabaseSync,
  workflowId: string,
  runId: string,
): boolean {
  return transaction(database, () => deleteRun(database, workflowId, runId));
}

function deleteRun(database: DatabaseSync, workflowId: string, runId: string): boolean {
  releaseFileRefs(database, { workflowId, kinds: ["run"], refId: runId });
  endFireOfDeletedRun(database, runId);
  const { changes } = database
    .prepare("DELETE FROM local_runs WHERE workflow_id = ? AND run_id = ?")
    .run(workflowId, runId);
  return changes > 0;
}

/** Newest first: so many that the user has started, as many of schedules, and all that go on or wait. */
export function listLocalRunRecords(
  database: DatabaseSync,
  workflowId: string,
  limit: number = MAX_RUNS_PER_SNAPSHOT_WORKFLOW,
): LocalRunSummary[] {
  return database
    .prepare(
      `SELECT run_id, CASE WHEN octet_length(summary_json) <= ?3 THEN summary_json END AS summary_json
        FROM local_runs WHERE workflow_id = ?1 AND run_id IN (
          SELECT run_id FROM (
            SELECT run_id, row_number() OVER (PARTITION BY ${IS_OF_SCHEDULE} ${NEWEST_FIRST}) AS place
            FROM local_runs WHERE workflow_id = ?1
          ) WHERE place <= ?2
          UNION ALL SELECT run_id FROM local_runs WHERE workflow_id = ?1 AND ${IS_OPEN_RUN}
        ) ${NEWEST_FIRST}`,
    )
    .all(workflowId, normalizeLimit(limit, 1, MAX_RUNS_PER_WORKFLOW), MAX_SUMMARY_BYTES)
    .map(({ run_id, summary_json }) =>
      parseRunSummary(
        summary_json ?? separateStoredLogs(database, workflowId, String(run_id)),
        workflowId,
      ),
    )
    .filter((summary) => summary !== null);
}

/** The newest runs of every workflow that has any. */
export function readLocalRunSummaries(database: DatabaseSync): Record<string, LocalRunSummary[]> {
  const workflows = database
    .prepare("SELECT DISTINCT workflow_id FROM local_runs ORDER BY workflow_id")
    .all();
  return Object.fromEntries(
    workflows.map(({ workflow_id }) => {
      const workflowId = String(workflow_id);
      return [workflowId, listLocalRunRecords(database, workflowId)];
    }),
  );
}

export function getLocalRunRecord(
  database: DatabaseSync,
  workflowId: string,
  runId: string,
): LocalRunRecord | null {
  const row = database
    .prepare(
      `SELECT summary_json, report_json, stdout, stderr
        FROM local_runs LEFT JOIN local_run_logs USING (workflow_id, run_id)
        WHERE workflow_id = ? AND run_id = ?`,
    )
    .get(workflowId, runId);
  const run = row && parseRunRecord(row.summary_json, row.report_json, workflowId);
  return run ? { ...run, ...readLogs(row, run) } : null;
}

/** What a run has printed, whole. */
export function getLocalRunLogs(
  database: DatabaseSync,
  workflowId: string,
  runId: string,
): LocalRunLogs | null {
  const row = database
    .prepare(
      `SELECT summary_json, stdout, stderr
        FROM local_runs LEFT JOIN local_run_logs USING (workflow_id, run_id)
        WHERE workflow_id = ? AND run_id = ?`,
    )
    .get(workflowId, runId);
  const summary = parseRunSummary(row?.summary_json, workflowId);
  return summary && readLogs(row!, summary);
}

/** Those that stand apart from the summary, else its own. */
function readLogs(row: Row, { stdout, stderr }: LocalRunLogs): LocalRunLogs {
  return {
    stdout: readTextColumn(row, "stdout", stdout),
    stderr: readTextColumn(row, "stderr", stderr),
  };
}

/** The report in its stored form. */
export function getLocalRunStorageReport(
  database: DatabaseSync,
  workflowId: string,
  runId: string,
): { report: CompactWorkflowExecutionReport } | null {
  const row = database
    .prepare("SELECT report_json FROM local_runs WHERE workflow_id = ? AND run_id = ?")
    .get(workflowId, runId);
  const report = parseJson(row?.report_json);
  return isCompactWorkflowExecutionReport(report) ? { report } : null;
}
