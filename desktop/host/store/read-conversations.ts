/*
 * Turns stored rows back into conversations: for the whole store, as a sequence of message pieces,
 * or for a single message. Sessions are sorted in SQL, grouped by workflow and cut to the limit,
 * then each row passes through a reader that adds its messages and queued inputs. A caller that
 * wants the sessions first can leave the messages out and hand the result to readMessagesInPieces,
 * which uses the same message query. Stored JSON passes through the normalizers, and entries they
 * don't accept are left out.
 */
import type { DatabaseSync } from "node:sqlite";
import {
  MAX_CONVERSATION_MESSAGES_PER_SESSION,
  MAX_CONVERSATION_SESSIONS_PER_WORKFLOW,
  MAX_QUEUED_INPUTS_PER_SESSION,
  normalizeConversationComposerParamValues,
  normalizeConversationToolPermissionPolicies,
  trimWorkflowConversationState,
} from "@orvanta/shared/conversations";
import { parseJson, readJsonRecordColumn, readTextColumn, type Row } from "./columns.ts";
import {
  normalizeConversationMessage,
  normalizeConversationQueuedInput,
} from "./conversation-records.ts";
import { IS_OPEN_RUN } from "./schema.ts";
import type {
  ConversationSession,
  RuntimeConversationSnapshot,
  StoredMessage,
  WorkflowConversations,
} from "./types.ts";

/** Those in which a run answers, or waits for the user, are read however old they are. */
const SESSIONS_BY_WEIGHT = `
  SELECT * FROM conversation_sessions
  ORDER BY workflow_id, (workflow_id, conversation_id) IN (
    SELECT workflow_id, summary_json ->> '$.conversationId' FROM local_runs WHERE ${IS_OPEN_RUN}
  ) IS TRUE DESC, updated_at DESC, rowid`;

/** The stored conversations by workflow id. What can't be read is left out. */
export function readWorkflowConversations(
  database: DatabaseSync,
  { withMessages = true } = {},
): Record<string, WorkflowConversations> {
  const rows = database.prepare(SESSIONS_BY_WEIGHT).all();
  const readSession = createSessionReader(database, withMessages);
  // Grouping keeps the order of the rows, so the sessions of each workflow are still sorted by
  // weight when they are cut below.
  const workflows = Map.groupBy(rows, (row) => readTextColumn(row, "workflow_id"));
  return Object.fromEntries(
    Array.from(workflows, ([workflowId, sessions]) => {
      // Sessions with an open run stand first, so an old one among them isn't pushed out by newer
      // ones that are idle.
      const kept = sessions.slice(0, MAX_CONVERSATION_SESSIONS_PER_WORKFLOW);
      // Only sessions that survive the cut can be active. With none, active[0] is undefined and so
      // is activeConversationId.
      const active = kept.filter((row) => row.active === 1);
      const state = {
        activeConversationId: active[0] && readTextColumn(active[0], "conversation_id"),
        activeConversationIds: Object.fromEntries(
          active.map((row) => [
            readTextColumn(row, "context_key"),
            readTextColumn(row, "conversation_id"),
          ]),
        ),
        sessions: kept.map(readSession),
      };
      return [workflowId, trimWorkflowConversationState(state)];
    }),
  );
}

/** All messages of the given conversations, in pieces of about so many characters. */
export function* readMessagesInPieces(
  database: DatabaseSync,
  conversations: Record<string, WorkflowConversations>,
  pieceLength: number,
): Generator<StoredMessage[]> {
  const readTexts = createMessageReader(database);
  let piece: StoredMessage[] = [];
  let length = 0;
  for (const [workflowId, { sessions }] of Object.entries(conversations)) {
    for (const { conversationId } of sessions) {
      // All texts of one conversation are loaded at once, but the next conversation is queried
      // only when the consumer has pulled that far.
      for (const text of readTexts(workflowId, conversationId)) {
        const message = normalizeConversationMessage(parseJson(text));
        if (message) piece.push({ workflowId, conversationId, message });
        // Unreadable texts count too. With a pieceLength of 100 and texts of 60, 50 and 30
        // characters, the first piece closes at 110 with two messages and the third goes into the
        // last piece. A piece can thus exceed the length by nearly one whole message.
        length += text.length;
        if (length < pieceLength) continue;
        yield piece;
        piece = [];
        length = 0;
      }
    }
  }
  // The rest, which is an empty array when nothing is left over or there were no messages at all.
  // An empty piece is therefore valid and comes last.
  yield piece;
}

function createSessionReader(
  database: DatabaseSync,
  withMessages: boolean,
): (row: Row) => ConversationSession {
  // Both statements are prepared once here and then used again for each session row.
  const readMessages = createMessageReader(database);
  const selectQueuedInputs = database.prepare(
    `SELECT queued_input_json FROM conversation_queued_inputs
      WHERE workflow_id = ? AND conversation_id = ?
      ORDER BY queued_input_order LIMIT ${MAX_QUEUED_INPUTS_PER_SESSION}`,
  );
  return (row) => {
    const conversationId = readTextColumn(row, "conversation_id");
    const composerParamValues = normalizeConversationComposerParamValues(
      readJsonRecordColumn(row, "quick_params_json"),
    );
    const toolPermissionPolicies = normalizeConversationToolPermissionPolicies(
      readJsonRecordColumn(row, "tool_permission_policies_json"),
    );
    const workflowId = readTextColumn(row, "workflow_id");
    const messages = withMessages ? readMessages(workflowId, conversationId) : [];
    // The limit takes the inputs with the lowest order, unlike messages, where the newest are
    // kept. It applies before unreadable inputs are dropped, so fewer than the limit can come
    // back.
    const queuedInputs = selectQueuedInputs
      .all(workflowId, conversationId)
      .map(({ queued_input_json: text }) => normalizeConversationQueuedInput(parseJson(text)))
      .filter((input) => !!input);
    // Parameter values, policies and queued inputs are left out as members when there are none.
    return {
      conversationId,
      contextKey: readTextColumn(row, "context_key"),
      title: readTextColumn(row, "title", "New conversation"),
      titleLocked: row.title_locked === 1,
      ...(composerParamValues && { composerParamValues }),
      ...(toolPermissionPolicies && { toolPermissionPolicies }),
      createdAt: readTextColumn(row, "created_at", new Date().toISOString()),
      updatedAt: readTextColumn(row, "updated_at", new Date().toISOString()),
      messages: messages
        .map((text) => normalizeConversationMessage(parseJson(text)))
        .filter((message) => !!message),
      ...(queuedInputs.length > 0 && { queuedInputs }),
    };
  };
}

/** Reads the messages of a session as they are stored, oldest first. */
function createMessageReader(
  database: DatabaseSync,
): (workflowId: string, conversationId: string) => string[] {
  // Descending order makes the limit keep the newest messages, and the reversal restores reading
  // order. With a limit of 3 and orders 1 to 5, the query gives 5, 4, 3 and the caller gets 3, 4,
  // 5.
  const select = database.prepare(
    `SELECT message_json FROM conversation_messages
      WHERE workflow_id = ? AND conversation_id = ?
      ORDER BY message_order DESC LIMIT ${MAX_CONVERSATION_MESSAGES_PER_SESSION}`,
  );
  return (workflowId, conversationId) =>
    select
      .all(workflowId, conversationId)
      .map((row) => readTextColumn(row, "message_json"))
      .reverse();
}

/** A message with what is stored of its session; null when either is gone. */
export function readRuntimeConversationMessage(
  database: DatabaseSync,
  workflowId: string,
  conversationId: string,
  messageId: string,
): RuntimeConversationSnapshot | null {
  // The message is looked up by its id, so one older than those the session reader keeps is found
  // as well. Only its JSON is selected beside the session's columns.
  const row = database
    .prepare(
      `SELECT conversation_sessions.*, message_json
        FROM conversation_messages JOIN conversation_sessions USING (workflow_id, conversation_id)
        WHERE workflow_id = ? AND conversation_id = ? AND message_id = ?`,
    )
    .get(workflowId, conversationId, messageId);
  const message = row && normalizeConversationMessage(parseJson(row.message_json));
  // A missing row and a message that can't be normalized end the same way.
  if (!message) return null;
  return {
    conversationId,
    contextKey: readTextColumn(row, "context_key"),
    active: row.active === 1,
    title: readTextColumn(row, "title"),
    titleLocked: row.title_locked === 1,
    createdAt: readTextColumn(row, "created_at"),
    updatedAt: readTextColumn(row, "updated_at"),
    message,
  };
}
