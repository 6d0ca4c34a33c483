/**
 * The queue of files to delete, which has its name from the migration that filled it first. When a stored
 * record goes away, the files that it referred to are queued, in the same transaction and before its
 * references go; a clean-up pass deletes those that nothing refers to by then.
 */
import type { DatabaseSync, SQLInputValue } from "node:sqlite";
import { transaction } from "./database.ts";
import type { FileRef } from "./workflow-files.ts";
import { readWorkflowFileRecord } from "./workflow-files.ts";
import type { StoredFileReference } from "./types.ts";

/** "retention" for files whose owner was removed, "all" also for those that a migration queued. */
export type FileCleanupScope = "all" | "retention";

/** The references of one stored record, or of all records of some kinds of a workflow. */
interface FileRefOwner {
  workflowId: string;
  kinds: FileRef["kind"][];
  conversationId?: string;
  refId?: string;
}

/** Queues the files that the owner's references hold, and removes the references. */
export function releaseFileRefs(database: DatabaseSync, owner: FileRefOwner): void {
  const { condition, values } = whereOwner(owner);
  database
    .prepare(
      `INSERT OR IGNORE INTO migration_file_cleanup (file_id, cleanup_kind, created_at)
        SELECT DISTINCT file_id, 'retention', CURRENT_TIMESTAMP FROM file_refs WHERE ${condition}`,
    )
    .run(...values);
  deleteFileRefs(database, owner);
}

/** Removes the references and queues nothing: what nothing else holds stays as an unreferenced file. */
export function deleteFileRefs(database: DatabaseSync, owner: FileRefOwner): void {
  const { condition, values } = whereOwner(owner);
  database.prepare(`DELETE FROM file_refs WHERE ${condition}`).run(...values);
}

function whereOwner({ workflowId, kinds, conversationId, refId }: FileRefOwner) {
  const conditions = [`ref_kind IN (${kinds.map(() => "?").join(", ")})`, "workflow_id = ?"];
  const values: SQLInputValue[] = [...kinds, workflowId];
  if (conversationId !== undefined) {
    conditions.push("conversation_id = ?");
    values.push(conversationId);
  }
  if (refId !== undefined) {
    conditions.push("ref_id = ?");
    values.push(refId);
  }
  return { condition: conditions.join(" AND "), values };
}

/** The parameters of conversations name files without having references. */
const IS_REFERENCED = `(
  EXISTS (SELECT 1 FROM file_refs WHERE file_refs.file_id = migration_file_cleanup.file_id)
  OR EXISTS (SELECT 1 FROM conversation_sessions WHERE instr(quick_params_json, migration_file_cleanup.file_id))
)`;

/** The files to delete now, in the order in which they were queued. Forgets those that are held again. */
export function listPendingMigrationFileCleanup(
  database: DatabaseSync,
  scope: FileCleanupScope = "all",
): StoredFileReference[] {
  const inScope = scope === "all" ? "TRUE" : "cleanup_kind = 'retention'";
  database.exec(`DELETE FROM migration_file_cleanup WHERE ${inScope} AND ${IS_REFERENCED}`);
  return database
    .prepare(
      `SELECT workflow_files.* FROM migration_file_cleanup JOIN workflow_files USING (file_id)
        WHERE ${inScope} ORDER BY migration_file_cleanup.created_at, migration_file_cleanup.rowid`,
    )
    .all()
    .map((row) => readWorkflowFileRecord(row).metadata);
}

/** Whether the file is queued and still held by nothing. */
export function isPendingMigrationFileCleanup(database: DatabaseSync, fileId: string): boolean {
  database
    .prepare(`DELETE FROM migration_file_cleanup WHERE file_id = ? AND ${IS_REFERENCED}`)
    .run(fileId);
  return (
    database.prepare("SELECT 1 FROM migration_file_cleanup WHERE file_id = ?").get(fileId) !==
    undefined
  );
}

/** Takes a file out of the queue that something else holds. The next start asks again. */
export function dropPendingMigrationFileCleanup(database: DatabaseSync, fileId: string): void {
  database.prepare("DELETE FROM migration_file_cleanup WHERE file_id = ?").run(fileId);
}

/** Forgets a file whose content was removed; false when a reference has come to hold it. */
export function completePendingMigrationFileCleanup(
  database: DatabaseSync,
  fileId: string,
): boolean {
  return transaction(database, () => {
    if (!isPendingMigrationFileCleanup(database, fileId)) return false;
    return database.prepare("DELETE FROM workflow_files WHERE file_id = ?").run(fileId).changes > 0;
  });
}
