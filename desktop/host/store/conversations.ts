/** Writes conversations. */
import type { DatabaseSync, SQLInputValue } from "node:sqlite";
import {
  readActiveConversationId,
  sanitizeConversationMessage,
  sanitizeConversationSession,
  trimWorkflowConversationState,
} from "./conversation-records.ts";
import {
  attachmentRefs,
  messageRow,
  MESSAGES,
  QUEUED_INPUTS,
  queuedInputRow,
  sessionRow,
  SESSIONS,
} from "./conversation-rows.ts";
import { transaction } from "./database.ts";
import { deleteFileRefs } from "./file-cleanup.ts";
import { copyJson, isSameJson } from "./json-copies.ts";
import { createRowSync, upsertRow } from "./row-sync.ts";
import type {
  ConversationSession,
  RuntimeConversationSnapshot,
  WorkflowConversations,
} from "./types.ts";
import { writeFileRef, type FileRef } from "./workflow-files.ts";
import { readWrittenSessions, sessionKey, type SessionContent } from "./written-sessions.ts";

/**
 * Makes the stored conversations of all workflows equal to the given ones; what is not among them is
 * removed. The page hands over everything after each small change, so only what differs is written.
 */
export function replaceWorkflowConversations(
  database: DatabaseSync,
  conversations: Record<string, WorkflowConversations>,
): void {
  const sessions = Object.entries(conversations).flatMap(([workflowId, received]) => {
    const state = trimWorkflowConversationState({
      ...received,
      sessions: received.sessions.map(sanitizeConversationSession),
    });
    return state.sessions.map((session) => ({
      workflowId,
      session,
      isActive: readActiveConversationId(state, session.contextKey) === session.conversationId,
    }));
  });
  const contents = new Map<string, SessionContent>();

  const written = transaction(database, () => {
    const writtenBefore = readWrittenSessions(database);
    const syncSessions = createRowSync(database, SESSIONS);
    const syncMessages = createRowSync(database, MESSAGES);
    const syncQueuedInputs = createRowSync(database, QUEUED_INPUTS);

    syncSessions(
      [],
      sessions.map(({ workflowId, session, isActive }) =>
        sessionRow(workflowId, session, isActive),
      ),
    );
    for (const { workflowId, session } of sessions) {
      const { conversationId: id, messages, queuedInputs = [] } = session;
      const key = sessionKey(workflowId, id);
      const content = { messages, queuedInputs };
      const known = writtenBefore.get(key);
      if (known && isSameJson(content, known)) {
        contents.set(key, known);
        continue;
      }
      syncMessages(
        [workflowId, id],
        messages.map((message, order) => messageRow(workflowId, id, message, order)),
      );
      syncQueuedInputs(
        [workflowId, id],
        queuedInputs.map((input, order) => queuedInputRow(workflowId, id, input, order)),
      );
      contents.set(key, copyJson(content));
    }
    syncAttachmentRefs(database, sessions.flatMap(listAttachmentRefs));
    return writtenBefore;
  });
  // Only now: a transaction that fails has stored nothing.
  written.clear();
  for (const [key, content] of contents) written.set(key, content);
}

function listAttachmentRefs({
  workflowId,
  session: { conversationId, messages, queuedInputs = [] },
}: {
  workflowId: string;
  session: ConversationSession;
}): FileRef[] {
  return [
    ...messages.flatMap((message) =>
      attachmentRefs("message", workflowId, conversationId, message),
    ),
    ...queuedInputs.flatMap((input) =>
      attachmentRefs("queued_input", workflowId, conversationId, input),
    ),
  ];
}

/** Files that lose their last reference here stay: the page may be about to refer to them again. */
function syncAttachmentRefs(database: DatabaseSync, refs: FileRef[]): void {
  const select = database.prepare(
    `SELECT file_id, ref_kind, ref_id, workflow_id, conversation_id, run_id, message_id
      FROM file_refs WHERE ref_kind IN ('message', 'queued_input')`,
  );
  select.setReturnArrays(true);
  const stored = new Map(
    (select.all() as unknown as SQLInputValue[][]).map((row) => [JSON.stringify(row), row]),
  );
  // A file has one reference of each record; the last one counts.
  const wanted = new Map(
    refs.map((ref) => [JSON.stringify([ref.file.id, ref.kind, ref.refId]), ref]),
  );
  const missing = [...wanted.values()].filter(
    ({ file, kind, refId, workflowId, conversationId, runId, messageId }) =>
      !stored.delete(
        JSON.stringify([
          file.id,
          kind,
          refId,
          workflowId,
          conversationId ?? null,
          runId ?? null,
          messageId ?? null,
        ]),
      ),
  );
  const remove = database.prepare(
    "DELETE FROM file_refs WHERE file_id = ? AND ref_kind = ? AND ref_id = ?",
  );
  for (const row of stored.values()) remove.run(...row.slice(0, 3));
  for (const ref of missing) writeFileRef(database, ref);
}

/** Stores a message of a conversation whose run is still going on. Nothing is trimmed. */
export function upsertRuntimeConversationMessage(
  database: DatabaseSync,
  workflowId: string,
  snapshot: RuntimeConversationSnapshot,
): void {
  const { conversationId, contextKey } = snapshot;
  const message = sanitizeConversationMessage(snapshot.message);

  transaction(database, () => {
    readWrittenSessions(database).delete(sessionKey(workflowId, conversationId));
    if (snapshot.active) {
      database
        .prepare(
          `UPDATE conversation_sessions SET active = 0
            WHERE workflow_id = ? AND context_key = ? AND active <> 0`,
        )
        .run(workflowId, contextKey);
    }
    // What the page alone knows of the session stays as it was saved last.
    upsertRow(database, SESSIONS, sessionRow(workflowId, snapshot, snapshot.active), [
      "context_key",
      "active",
      "title",
      "title_locked",
      "updated_at",
    ]);
    const order = readMessageOrder(database, workflowId, conversationId, message.id);
    upsertRow(database, MESSAGES, messageRow(workflowId, conversationId, message, order));
    deleteFileRefs(database, { workflowId, kinds: ["message"], conversationId, refId: message.id });
    for (const ref of attachmentRefs("message", workflowId, conversationId, message)) {
      writeFileRef(database, ref);
    }
  });
}

/** Where the message stands already, or the place behind the last one. */
function readMessageOrder(
  database: DatabaseSync,
  workflowId: string,
  conversationId: string,
  messageId: string,
): number {
  const row = database
    .prepare(
      `SELECT coalesce(max(message_order) FILTER (WHERE message_id = ?), max(message_order) + 1, 0)
          AS message_order
        FROM conversation_messages WHERE workflow_id = ? AND conversation_id = ?`,
    )
    .get(messageId, workflowId, conversationId);
  return Number(row?.message_order);
}
