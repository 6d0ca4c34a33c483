import type { DatabaseSync } from "node:sqlite";
import { normalizeLimit, normalizeOffset, readNumberColumn, readTextColumn } from "./columns.ts";
import { MAX_RUNS_PER_WORKFLOW } from "./local-runs.ts";
import { parseRunSummary } from "./run-records.ts";
import type { RecentLocalRunTask, RecentLocalRunTaskPage } from "./types.ts";

const DEFAULT_LIMIT = 20;

/**
 * A task is what its newest run stands for: a schedule, a conversation or just that run.
 *
 * Everything is read from the summaries. The columns of the table that say the same stand behind the
 * reports, which SQLite would have to walk through. A summary can hold a long output itself, so that it
 * is fetched only for the rows of the page.
 */
const RECENT_LOCAL_RUN_TASKS = `
WITH valid_runs AS (
  SELECT
    rowid AS run_row,
    workflow_id,
    run_id,
    summary_json ->> '$.createdAt' AS created_at,
    summary_json ->> '$.status' AS status,
    nullif(trim(summary_json ->> '$.conversationId'), '') AS conversation_key,
    CASE
      WHEN summary_json ->> '$.source' = 'schedule'
        AND json_type(summary_json, '$.scheduleId') = 'text'
      THEN nullif(trim(summary_json ->> '$.scheduleId'), '')
    END AS schedule_key
  FROM local_runs
  WHERE CASE WHEN json_valid(summary_json) THEN json_type(summary_json) = 'object' END
),
keyed_runs AS (
  SELECT *, CASE
    WHEN schedule_key IS NOT NULL THEN 'schedule:' || schedule_key
    WHEN conversation_key IS NOT NULL THEN 'conversation:' || conversation_key
    ELSE 'run:' || run_id
  END AS task_key
  FROM valid_runs
),
ranked_runs AS (
  SELECT *,
    row_number() OVER (newest_first) AS position,
    count(*) OVER (task) AS run_count,
    sum(status IN ('failed', 'timed_out')) OVER (task) AS failed_count
  FROM keyed_runs
  WINDOW
    task AS (PARTITION BY workflow_id, task_key),
    newest_first AS (PARTITION BY workflow_id, task_key ORDER BY created_at DESC, run_id DESC)
),
tasks AS MATERIALIZED (SELECT * FROM ranked_runs WHERE position = 1),
page AS (
  SELECT tasks.*, local_runs.summary_json
  FROM (
    SELECT * FROM tasks
    ORDER BY created_at DESC, run_id DESC, workflow_id DESC
    LIMIT ? OFFSET ?
  ) AS tasks
  JOIN local_runs ON local_runs.rowid = run_row
)
SELECT page.*, (SELECT count(*) FROM tasks) AS total
FROM (SELECT 1) LEFT JOIN page
ORDER BY created_at DESC, run_id DESC, workflow_id DESC
`;

export function listRecentLocalRunTasks(
  database: DatabaseSync,
  { limit = DEFAULT_LIMIT, offset = 0 }: { limit?: number; offset?: number } = {},
): RecentLocalRunTaskPage {
  // One row at least: beyond the last page it holds nothing but the total.
  const rows = database
    .prepare(RECENT_LOCAL_RUN_TASKS)
    .all(normalizeLimit(limit, 1, MAX_RUNS_PER_WORKFLOW), normalizeOffset(offset));
  return {
    total: readNumberColumn(rows[0]!, "total"),
    items: rows.flatMap((row) => readRecentTask(row) ?? []),
  };
}

function readRecentTask(row: Record<string, unknown>): RecentLocalRunTask | undefined {
  const workflowId = readTextColumn(row, "workflow_id");
  const record = parseRunSummary(row.summary_json, workflowId);
  if (!record) return undefined;
  const { runId, conversationId, workflowName, status, createdAt, durationMs, args } = record;
  const { scheduleName } = record;
  return {
    workflowId,
    runId,
    ...(conversationId !== undefined && { conversationId }),
    workflowName,
    status,
    createdAt,
    durationMs,
    args,
    record,
    ...(typeof row.schedule_key === "string" && {
      scheduleId: row.schedule_key,
      scheduleName: typeof scheduleName === "string" ? scheduleName.trim() : "",
      runCount: readNumberColumn(row, "run_count"),
      failedCount: readNumberColumn(row, "failed_count"),
    }),
  };
}
