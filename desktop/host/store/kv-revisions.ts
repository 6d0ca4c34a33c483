/** Counts the changes of a workflow's key-values, so that boards can tell whether they show the last ones. */
import type { DatabaseSync } from "node:sqlite";
import { requireNonEmptyText } from "./columns.ts";

/**
 * A workflow with no counted change has no row and reads as "local-0". Reading doesn't create one.
 */
export function readWorkflowKVRevision(database: DatabaseSync, workflowId: string): string {
  const row = database
    .prepare("SELECT revision FROM workflow_kv_revisions WHERE workflow_id = ?")
    .get(requireNonEmptyText(workflowId, "Workflow id"));
  return formatRevision(row?.revision);
}

/**
 * One statement inserts or adds and returns the new number, so no separate read can be out of
 * step. The first change gives "local-1", the second "local-2".
 */
export function incrementWorkflowKVRevision(database: DatabaseSync, workflowId: string): string {
  const row = database
    .prepare(
      `INSERT INTO workflow_kv_revisions (workflow_id, revision, updated_at) VALUES (?, 1, ?)
        ON CONFLICT (workflow_id) DO UPDATE SET
          revision = revision + 1, updated_at = excluded.updated_at
        RETURNING revision`,
    )
    .get(requireNonEmptyText(workflowId, "Workflow id"), new Date().toISOString());
  return formatRevision(row?.revision);
}

/**
 * Compare revisions for equality, not order: as text, "local-10" sorts before "local-9".
 */
function formatRevision(revision: unknown): string {
  return `local-${Number(revision ?? 0)}`;
}
