/** Writes conversations. */
import type { DatabaseSync, SQLInputValue } from "node:sqlite";
import {
  readActiveConversationIdForContext,
  trimWorkflowConversationState,
} from "@orvanta/shared/conversations";
import {
  sanitizeConversationMessage,
  sanitizeConversationSession,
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
import { deleteFileRefs, releaseFileRefs } from "./file-cleanup.ts";
import { createRowSync, readRow, upsertRow } from "./row-sync.ts";
import type {
  ConversationChanges,
  ConversationSession,
  RuntimeConversationSnapshot,
  WorkflowConversations,
} from "./types.ts";
import { writeFileRef, type FileRef } from "./workflow-files.ts";

/**
 * Makes the stored conversations of all workflows equal to the given ones; what is not among them is
 * removed.
 */
export function replaceWorkflowConversations(
  database: DatabaseSync,
  conversations: [workflowId: string, WorkflowConversations][],
): void {
  // Sanitizing and trimming happen before the transaction begins. Whether a session is active is
  // decided on the trimmed state, so a dropped session can't be chosen.
  const sessions = conversations.flatMap(([workflowId, received]) => {
    const state = trimWorkflowConversationState({
      ...received,
      sessions: received.sessions.map(sanitizeConversationSession),
    });
    return state.sessions.map((session) => ({
      workflowId,
      session,
      isActive:
        readActiveConversationIdForContext(state, session.contextKey) === session.conversationId,
    }));
  });
  // The session rows come first, with an empty scope that covers the whole table. The contents
  // then follow session by session, and the file references last, all in one transaction so that a
  // failure undoes the lot.
  transaction(database, () => {
    createRowSync(database, SESSIONS)(
      [],
      sessions.map(({ workflowId, session, isActive }) =>
        sessionRow(workflowId, session, isActive),
      ),
    );
    const syncContent = createContentSync(database);
    for (const { workflowId, session } of sessions) syncContent(workflowId, session);
    // No session is given, so the references of all messages and queued inputs are compared at
    // once, including those of sessions that were just removed.
    syncAttachmentRefs(
      database,
      sessions.flatMap(({ workflowId, session }) => listAttachmentRefs(workflowId, session)),
    );
  });
}

/** Stores what has changed of a workflow's conversations. */
export function saveConversationChanges(
  database: DatabaseSync,
  workflowId: string,
  changes: ConversationChanges,
): void {
  const { removedConversationIds, activeConversationIds } = changes;
  const sessions = changes.sessions.map(sanitizeConversationSession);
  transaction(database, () => {
    for (const conversationId of removedConversationIds) {
      // References to files are released by a call of their own, while the sessions' other records
      // go with the deletion below.
      const kinds: FileRef["kind"][] = ["message", "queued_input"];
      releaseFileRefs(database, { workflowId, kinds, conversationId });
      // Messages and queued inputs go with their session.
      database
        .prepare("DELETE FROM conversation_sessions WHERE workflow_id = ? AND conversation_id = ?")
        .run(workflowId, conversationId);
    }
    // Only this way of saving knows of running messages; replaceWorkflowConversations passes none
    // and overwrites them all.
    const syncContent = createContentSync(database, new Set(changes.runningMessageIds));
    for (const session of sessions) {
      const { conversationId, contextKey } = session;
      // A context without an entry makes the session inactive.
      const isActive = activeConversationIds[contextKey] === conversationId;
      upsertRow(database, SESSIONS, sessionRow(workflowId, session, isActive));
      syncContent(workflowId, session);
      const refs = listAttachmentRefs(workflowId, session);
      syncAttachmentRefs(database, refs, [workflowId, conversationId]);
    }
    // Sessions that did not change are not among the ones written above, yet their flag may have
    // to. If a was active and b is chosen now, a gets 0 and b gets 1; a third session that is 0
    // already is not written, thanks to the last condition.
    const activate = database.prepare(
      `UPDATE conversation_sessions SET active = (conversation_id = ?1)
        WHERE workflow_id = ?2 AND context_key = ?3 AND active <> (conversation_id = ?1)`,
    );
    for (const [contextKey, conversationId] of Object.entries(activeConversationIds)) {
      activate.run(conversationId, workflowId, contextKey);
    }
  });
}

/**
 * Makes the messages and queued inputs of a session equal to the given ones. Of running messages their runs
 * know more than whoever hands them over: what is stored of them stays.
 */
function createContentSync(database: DatabaseSync, runningMessageIds = new Set<string>()) {
  // Both syncs are made once and then serve every session of the save, each time with that
  // session's scope.
  const syncMessages = createRowSync(database, MESSAGES);
  const syncQueuedInputs = createRowSync(database, QUEUED_INPUTS);
  const orderColumn = MESSAGES.columns.indexOf("message_order");

  return (workflowId: string, session: ConversationSession): void => {
    const { conversationId: id, messages, queuedInputs = [] } = session;
    syncMessages(
      [workflowId, id],
      messages.map((message, order) => {
        // A running message without a stored row is false or undefined here and gets written like
        // any other.
        const stored =
          runningMessageIds.has(message.id) &&
          readRow(database, MESSAGES, [workflowId, id, message.id]);
        // Only the place is taken from the given list: a row stored at 3 whose message now comes
        // third gets 2, while text and status stay. The method with() makes a copy and leaves the
        // row that was read as it is.
        return stored
          ? stored.with(orderColumn, order)
          : messageRow(workflowId, id, message, order);
      }),
    );
    syncQueuedInputs(
      [workflowId, id],
      queuedInputs.map((input, order) => queuedInputRow(workflowId, id, input, order)),
    );
  };
}

/**
 * Goes through messages and queued inputs alike, since a file may hang on either.
 */
function listAttachmentRefs(
  workflowId: string,
  { conversationId, messages, queuedInputs = [] }: ConversationSession,
): FileRef[] {
  return [
    ...messages.flatMap((message) =>
      attachmentRefs("message", workflowId, conversationId, message),
    ),
    ...queuedInputs.flatMap((input) =>
      attachmentRefs("queued_input", workflowId, conversationId, input),
    ),
  ];
}

/**
 * Makes the references of one session, or of all, equal to the given ones. Files that lose their last
 * reference here stay: the page may be about to refer to them again.
 */
function syncAttachmentRefs(
  database: DatabaseSync,
  refs: FileRef[],
  session: [workflowId: string, conversationId: string] | [] = [],
): void {
  // Without a session the condition is empty and the references of all are compared. Other kinds
  // of references are never selected and so never removed.
  const isOfSession = session.length > 0 ? "AND workflow_id = ? AND conversation_id = ?" : "";
  const select = database.prepare(
    `SELECT file_id, ref_kind, ref_id, workflow_id, conversation_id, run_id, message_id
      FROM file_refs WHERE ref_kind IN ('message', 'queued_input') ${isOfSession}`,
  );
  // As arrays the rows have the order of the selected columns, which the keys below rely on.
  select.setReturnArrays(true);
  const stored = new Map(
    (select.all(...session) as unknown as SQLInputValue[][]).map((row) => [
      JSON.stringify(row),
      row,
    ]),
  );
  // A file has one reference of each record; the last one counts.
  const wanted = new Map(
    refs.map((ref) => [JSON.stringify([ref.file.id, ref.kind, ref.refId]), ref]),
  );
  // Deleting from the map does two things: it tells whether the reference is stored exactly like
  // this, and it leaves in the map only rows that nobody wants any more. The values have to stand
  // in the order of the SELECT above, with null for what is missing.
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
  // Removing comes before writing. A reference whose run has changed is both a stale row and a
  // missing one under the same file, kind and record; the other way round, the removal would take
  // the new row with it.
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
  // Even while its run goes on, the message is stored as failed, so that it reads as interrupted
  // if the host stops now. The next snapshot overwrites it.
  const message = sanitizeConversationMessage(snapshot.message);

  transaction(database, () => {
    // The others of the context are switched off first, then the upsert sets the flag of this
    // session. An inactive snapshot leaves the others alone.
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
    // Has to be read before the row is written, so that a known message keeps its place.
    const order = readMessageOrder(database, workflowId, conversationId, message.id);
    upsertRow(database, MESSAGES, messageRow(workflowId, conversationId, message, order));
    // All references of the message are dropped and written anew, so an attachment it no longer
    // has leaves none behind.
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
  // The first value that is not NULL counts. With m at 0 and n at 1, asking for m gives 0 and
  // asking for an unknown o gives 1 + 1 = 2. In a conversation without messages both maxima are
  // NULL and the answer is 0.
  const row = database
    .prepare(
      `SELECT coalesce(max(message_order) FILTER (WHERE message_id = ?), max(message_order) + 1, 0)
          AS message_order
        FROM conversation_messages WHERE workflow_id = ? AND conversation_id = ?`,
    )
    .get(messageId, workflowId, conversationId);
  // An aggregate without GROUP BY yields one row even when nothing matches, so there is a number
  // to read here.
  return Number(row?.message_order);
}
