/** The managed files that the store knows, and which stored records hold them. */
import type { DatabaseSync } from "node:sqlite";
import { readNumberColumn, readOptionalTextColumn, readTextColumn, type Row } from "./columns.ts";
import { normalizeWorkflowFileReference } from "./file-references.ts";
import type { StoredFileReference, WorkflowFileRecord } from "./types.ts";

/** The ids under which the host opens and removes files. Ids in stored records can be any text. */
export const WORKFLOW_FILE_ID_PATTERN = /^wf_[A-Za-z0-9_-]{20,80}$/;

/** One record that holds a file: while there is any, the file is kept. */
export interface FileRef {
  file: StoredFileReference;
  kind: "message" | "queued_input" | "run" | "kanban_configuration" | "schedule";
  /** The id of the record that refers to the file. */
  refId: string;
  workflowId: string;
  conversationId?: string;
  runId?: string;
  messageId?: string;
}

export function upsertWorkflowFile(
  database: DatabaseSync,
  { metadata, storagePath }: { metadata: unknown; storagePath: string },
): StoredFileReference {
  const file = normalizeWorkflowFileReference(metadata);
  const path = storagePath.trim();
  if (path === "") throw new Error(`Invalid storage path for workflow file "${file.id}".`);
  insertFile(
    database,
    file,
    path,
    `DO UPDATE SET name = excluded.name, mime_type = excluded.mime_type, size = excluded.size,
      kind = excluded.kind, storage_path = excluded.storage_path, workflow_id = excluded.workflow_id,
      conversation_id = excluded.conversation_id, created_at = excluded.created_at`,
  );
  return file;
}

/** Registers a file that is known only from a reference to it. */
export function ensureWorkflowFileMetadata(
  database: DatabaseSync,
  file: StoredFileReference,
): void {
  insertFile(database, file, defaultWorkflowFileStoragePath(file.id), "DO NOTHING");
}

/** Blank for an id that can't name a folder, because such a path could lead anywhere. */
export function defaultWorkflowFileStoragePath(fileId: string): string {
  return /^(?!\.+$)[\w.-]+$/.test(fileId) ? `workflow-files/${fileId}/content` : "";
}

function insertFile(
  database: DatabaseSync,
  file: StoredFileReference,
  storagePath: string,
  onConflict: string,
): void {
  database
    .prepare(
      `INSERT INTO workflow_files
        (file_id, name, mime_type, size, kind, storage_path, workflow_id, conversation_id, created_at)
        VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT (file_id) ${onConflict}`,
    )
    .run(
      file.id,
      file.name,
      file.mimeType,
      file.size,
      file.kind,
      storagePath,
      file.workflowId ?? null,
      file.conversationId ?? null,
      file.createdAt,
    );
}

/** Notes the access. */
export function getWorkflowFile(database: DatabaseSync, fileId: string): WorkflowFileRecord | null {
  const row = database
    .prepare("UPDATE workflow_files SET last_accessed_at = ? WHERE file_id = ? RETURNING *")
    .get(new Date().toISOString(), fileId);
  return row ? readWorkflowFileRecord(row) : null;
}

/** Its references and its place in the clean-up queue go with it. */
export function deleteWorkflowFile(database: DatabaseSync, fileId: string): void {
  database.prepare("DELETE FROM workflow_files WHERE file_id = ?").run(fileId);
}

export function listUnreferencedWorkflowFiles(
  database: DatabaseSync,
  { workflowId, conversationId }: { workflowId?: string; conversationId?: string } = {},
): StoredFileReference[] {
  return database
    .prepare(
      `SELECT * FROM workflow_files
        WHERE NOT EXISTS (SELECT 1 FROM file_refs WHERE file_refs.file_id = workflow_files.file_id)
          AND workflow_id IS coalesce(?1, workflow_id)
          AND conversation_id IS coalesce(?2, conversation_id)
        ORDER BY created_at`,
    )
    .all(workflowId ?? null, conversationId ?? null)
    .map((row) => readWorkflowFileRecord(row).metadata);
}

export function readWorkflowFileRecord(row: Row): WorkflowFileRecord {
  const workflowId = readOptionalTextColumn(row, "workflow_id");
  const conversationId = readOptionalTextColumn(row, "conversation_id");
  return {
    metadata: {
      id: readTextColumn(row, "file_id"),
      name: readTextColumn(row, "name"),
      mimeType: readTextColumn(row, "mime_type", "application/octet-stream"),
      size: readNumberColumn(row, "size"),
      kind: row.kind === "image" ? "image" : "file",
      storage: "local",
      ...(workflowId && { workflowId }),
      ...(conversationId && { conversationId }),
      createdAt: readTextColumn(row, "created_at", new Date().toISOString()),
    },
    storagePath: readTextColumn(row, "storage_path"),
  };
}

/** Records that a stored record holds the file, and registers the file when it is not known yet. */
export function writeFileRef(database: DatabaseSync, ref: FileRef): void {
  ensureWorkflowFileMetadata(database, ref.file);
  database
    .prepare(
      `INSERT OR REPLACE INTO file_refs
        (file_id, ref_kind, ref_id, workflow_id, conversation_id, run_id, message_id, created_at)
        VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    )
    .run(
      ref.file.id,
      ref.kind,
      ref.refId,
      ref.workflowId,
      ref.conversationId ?? null,
      ref.runId ?? null,
      ref.messageId ?? null,
      new Date().toISOString(),
    );
}
