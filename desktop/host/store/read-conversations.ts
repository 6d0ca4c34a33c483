import type { DatabaseSync, StatementSync } from "node:sqlite";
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
): Record<string, WorkflowConversations> {
  const rows = database.prepare(SESSIONS_BY_WEIGHT).all();
  const readSession = createSessionReader(database);
  const workflows = Map.groupBy(rows, (row) => readTextColumn(row, "workflow_id"));
  return Object.fromEntries(
    Array.from(workflows, ([workflowId, sessions]) => {
      const kept = sessions.slice(0, MAX_CONVERSATION_SESSIONS_PER_WORKFLOW);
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

function createSessionReader(database: DatabaseSync): (row: Row) => ConversationSession {
  const readContent = createContentReader(database);
  return (row) => {
    const conversationId = readTextColumn(row, "conversation_id");
    const composerParamValues = normalizeConversationComposerParamValues(
      readJsonRecordColumn(row, "quick_params_json"),
    );
    const toolPermissionPolicies = normalizeConversationToolPermissionPolicies(
      readJsonRecordColumn(row, "tool_permission_policies_json"),
    );
    const content = readContent(readTextColumn(row, "workflow_id"), conversationId);
    const queuedInputs = content.queuedInputs
      .map(normalizeConversationQueuedInput)
      .filter((input) => !!input);
    return {
      conversationId,
      contextKey: readTextColumn(row, "context_key"),
      title: readTextColumn(row, "title", "New conversation"),
      titleLocked: row.title_locked === 1,
      ...(composerParamValues && { composerParamValues }),
      ...(toolPermissionPolicies && { toolPermissionPolicies }),
      createdAt: readTextColumn(row, "created_at", new Date().toISOString()),
      updatedAt: readTextColumn(row, "updated_at", new Date().toISOString()),
      messages: content.messages.map(normalizeConversationMessage).filter((message) => !!message),
      ...(queuedInputs.length > 0 && { queuedInputs }),
    };
  };
}

/** Reads the messages and queued inputs of a session as they are stored. */
function createContentReader(database: DatabaseSync) {
  const selectMessages = database.prepare(
    `SELECT message_json AS json FROM conversation_messages
      WHERE workflow_id = ? AND conversation_id = ?
      ORDER BY message_order DESC LIMIT ${MAX_CONVERSATION_MESSAGES_PER_SESSION}`,
  );
  const selectQueuedInputs = database.prepare(
    `SELECT queued_input_json AS json FROM conversation_queued_inputs
      WHERE workflow_id = ? AND conversation_id = ?
      ORDER BY queued_input_order LIMIT ${MAX_QUEUED_INPUTS_PER_SESSION}`,
  );

  return (
    workflowId: string,
    conversationId: string,
  ): { messages: unknown[]; queuedInputs: unknown[] } => {
    const read = (select: StatementSync) =>
      select.all(workflowId, conversationId).map(({ json }) => parseJson(json));
    return { messages: read(selectMessages).reverse(), queuedInputs: read(selectQueuedInputs) };
  };
}

/** A message with what is stored of its session; null when either is gone. */
export function readRuntimeConversationMessage(
  database: DatabaseSync,
  workflowId: string,
  conversationId: string,
  messageId: string,
): RuntimeConversationSnapshot | null {
  const row = database
    .prepare(
      `SELECT conversation_sessions.*, message_json
        FROM conversation_messages JOIN conversation_sessions USING (workflow_id, conversation_id)
        WHERE workflow_id = ? AND conversation_id = ? AND message_id = ?`,
    )
    .get(workflowId, conversationId, messageId);
  const message = row && normalizeConversationMessage(parseJson(row.message_json));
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
