/**
 * Finds the files that were attached and taken out again before anything was sent. Nobody hears of it when
 * that happens, so they are looked for at the start, when no page holds any of them.
 */
import type { DatabaseSync } from "node:sqlite";
import { pauseWhenDue } from "@orvanta/shared/project-files";
import { listUnreferencedWorkflowFiles, WORKFLOW_FILE_ID_PATTERN } from "./workflow-files.ts";

/** What may name a file deeper than references are looked for, or without having one. */
const NAMING_COLUMNS = [
  ["conversation_sessions", "quick_params_json"],
  ["conversation_messages", "message_json"],
  ["conversation_queued_inputs", "queued_input_json"],
  ["workflow_schedules", "param_values_json"],
  ["kanban_configurations", "values_json"],
  ["local_runs", "summary_json"],
  ["local_runs", "report_json"],
] as const;

/** Queues them for the next clean-up. Those that there are when it is called, however long it takes. */
export async function queueAbandonedFiles(database: DatabaseSync): Promise<void> {
  const unreferenced = listUnreferencedWorkflowFiles(database).map(({ id }) => id);
  const abandoned = new Set(unreferenced.filter((id) => WORKFLOW_FILE_ID_PATTERN.test(id)));
  for (const [table, column] of NAMING_COLUMNS) {
    if (abandoned.size === 0) return;
    const rows = database.prepare(`SELECT rowid FROM ${table}`).all();
    const read = database.prepare(`SELECT ${column} AS text FROM ${table} WHERE rowid = ?`);
    // One by one: all reports together can be larger than the memory.
    for (const { rowid } of rows) {
      const text = String(read.get(rowid!)?.text);
      for (const [id] of text.matchAll(/wf_[\w-]+/g)) abandoned.delete(id);
      await pauseWhenDue();
    }
  }
  const queue = database.prepare(
    `INSERT OR IGNORE INTO migration_file_cleanup (file_id, cleanup_kind, created_at)
      SELECT file_id, 'retention', CURRENT_TIMESTAMP FROM workflow_files WHERE file_id = ?`,
  );
  for (const id of abandoned) queue.run(id);
}
