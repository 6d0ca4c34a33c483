import type { DatabaseSync } from "node:sqlite";
import { tryParseJson, type JsonValue } from "@orvanta/shared/json";
import { transaction } from "./database.ts";
import { releaseFileRefs } from "./file-cleanup.ts";
import { deleteKanbanConfigurations } from "./kanban-configurations.ts";
import { rebindManagedFileWorkflowIdsInJson } from "./rebind-json.ts";

/** Parents before the rows that point at them. */
const TABLES = [
  "workflow_files",
  "conversation_sessions",
  "local_runs",
  "conversation_messages",
  "conversation_queued_inputs",
  "deleted_conversations",
  "file_refs",
  "kanban_configurations",
  "kanban_active_configurations",
  "workflow_schedules",
  "workflow_schedule_fires",
];

/** The columns whose JSON can refer to managed files. */
const JSON_COLUMNS = {
  conversation_messages: ["message_json"],
  conversation_queued_inputs: ["queued_input_json"],
  local_runs: ["summary_json", "report_json"],
};

/**
 * Moves everything that is stored for a workflow to another id. Conversations, runs and board
 * configurations replace those of the other id, each kind only when there is something to move;
 * schedules, files and references join them.
 */
export function rebindWorkflowId(
  database: DatabaseSync,
  previousWorkflowId: string,
  nextWorkflowId: string,
): void {
  const previousId = previousWorkflowId.trim();
  const nextId = nextWorkflowId.trim();
  if (previousId === "" || nextId === "") {
    throw new Error("Workflow ids must not be empty when rebinding local app state.");
  }
  if (previousId === nextId) return;

  transaction(database, () => {
    // Holds until the commit, and only when it is said inside the transaction.
    database.exec("PRAGMA defer_foreign_keys = ON");
    discardReplaced(database, previousId, nextId);
    rebindFileReferences(database, previousId, nextId);
    for (const table of TABLES) {
      database
        .prepare(`UPDATE ${table} SET workflow_id = ? WHERE workflow_id = ?`)
        .run(nextId, previousId);
    }
    rebindAssistantTarget(database, previousId, nextId);
    moveKVRevision(database, previousId, nextId);
  });
}

/** What the developer assistant was told about the project, and what it has done there. */
function rebindAssistantTarget(database: DatabaseSync, previousId: string, nextId: string): void {
  database
    .prepare("UPDATE conversation_sessions SET context_key = ? WHERE context_key = ?")
    .run(nextId, previousId);
  const target = "'$.external.assistantTarget.projectId'";
  const olderTarget = "'$.external.assistantTargetProjectId'";
  database
    .prepare(
      `UPDATE local_runs SET summary_json = json_replace(summary_json, ${target}, $next, ${olderTarget}, $next)
        WHERE instr(summary_json, $previous) > 0 AND CASE WHEN json_valid(summary_json)
          THEN $previous IN (summary_json ->> ${target}, summary_json ->> ${olderTarget}) END`,
    )
    .run({ next: nextId, previous: previousId });
}

function discardReplaced(database: DatabaseSync, previousId: string, nextId: string): void {
  const has = (table: string) =>
    database.prepare(`SELECT 1 FROM ${table} WHERE workflow_id = ? LIMIT 1`).get(previousId) !==
    undefined;
  const discard = (table: string) =>
    database.prepare(`DELETE FROM ${table} WHERE workflow_id = ?`).run(nextId);

  if (has("local_runs")) {
    releaseFileRefs(database, { workflowId: nextId, kinds: ["run"] });
    discard("local_runs");
  }
  if (has("conversation_sessions")) {
    releaseFileRefs(database, { workflowId: nextId, kinds: ["message", "queued_input"] });
    // Messages and queued inputs go with their session.
    discard("conversation_sessions");
  }
  if (has("kanban_configurations")) deleteKanbanConfigurations(database, nextId);
}

function rebindFileReferences(database: DatabaseSync, previousId: string, nextId: string): void {
  for (const [table, columns] of Object.entries(JSON_COLUMNS)) {
    const rows = database
      .prepare(`SELECT rowid FROM ${table} WHERE workflow_id = ?`)
      .all(previousId);
    for (const column of columns) {
      const select = database.prepare(`SELECT ${column} AS json FROM ${table} WHERE rowid = ?`);
      const update = database.prepare(`UPDATE ${table} SET ${column} = ? WHERE rowid = ?`);
      // One by one: all reports together can be larger than the memory.
      for (const { rowid } of rows) {
        const value = tryParseJson(String(select.get(rowid!)?.json)) as JsonValue | undefined;
        // What can't be read is left as it is.
        if (value === undefined) continue;
        const rebound = rebindManagedFileWorkflowIdsInJson(value, previousId, nextId);
        if (rebound !== value) update.run(JSON.stringify(rebound), rowid!);
      }
    }
  }
}

/** Boards ask whether the revision has changed, so it must not fall back. */
function moveKVRevision(database: DatabaseSync, previousId: string, nextId: string): void {
  database
    .prepare(
      `INSERT INTO workflow_kv_revisions (workflow_id, revision, updated_at)
        SELECT ?, revision, ? FROM workflow_kv_revisions WHERE workflow_id = ?
        ON CONFLICT (workflow_id) DO UPDATE SET
          revision = max(revision, excluded.revision), updated_at = excluded.updated_at`,
    )
    .run(nextId, new Date().toISOString(), previousId);
  database.prepare("DELETE FROM workflow_kv_revisions WHERE workflow_id = ?").run(previousId);
}
