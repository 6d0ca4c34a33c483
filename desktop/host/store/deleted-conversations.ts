/** Remembers which conversations the user has deleted, until what their runs have kept for them is gone, too. */
import type { DatabaseSync } from "node:sqlite";
import { readTextColumn } from "./columns.ts";
import { IS_OPEN_RUN } from "./schema.ts";

export interface DeletedConversation {
  workflowId: string;
  conversationId: string;
}

export function noteDeletedConversation(
  database: DatabaseSync,
  { workflowId, conversationId }: DeletedConversation,
): void {
  database
    .prepare("INSERT OR IGNORE INTO deleted_conversations VALUES (?, ?)")
    .run(workflowId, conversationId);
}

/** Without those in which a run goes on, or waits for the user. */
export function listDeletedConversations(database: DatabaseSync): DeletedConversation[] {
  return database
    .prepare(
      `SELECT workflow_id, conversation_id FROM deleted_conversations
        WHERE (workflow_id, conversation_id) IN (
          SELECT workflow_id, summary_json ->> '$.conversationId' FROM local_runs WHERE ${IS_OPEN_RUN}
        ) IS NOT TRUE`,
    )
    .all()
    .map((row) => ({
      workflowId: readTextColumn(row, "workflow_id"),
      conversationId: readTextColumn(row, "conversation_id"),
    }));
}

export function forgetDeletedConversation(
  database: DatabaseSync,
  { workflowId, conversationId }: DeletedConversation,
): void {
  database
    .prepare("DELETE FROM deleted_conversations WHERE workflow_id = ? AND conversation_id = ?")
    .run(workflowId, conversationId);
}
