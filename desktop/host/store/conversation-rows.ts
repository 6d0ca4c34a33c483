/** How the records of conversations stand in their tables. */
import type { SyncedRow, SyncedTable } from "./row-sync.ts";
import { normalizeWorkflowFileReference } from "./file-references.ts";
import type { ConversationMessage, ConversationQueuedInput, ConversationSession } from "./types.ts";
import type { FileRef } from "./workflow-files.ts";

/**
 * The first two columns identify a row. With a scope of no columns a sync compares the whole
 * table, so a session of any workflow that is not handed over is removed.
 */
export const SESSIONS: SyncedTable = {
  name: "conversation_sessions",
  columns: [
    "workflow_id",
    "conversation_id",
    "context_key",
    "active",
    "title",
    "title_locked",
    "quick_params_json",
    "tool_permission_policies_json",
    "created_at",
    "updated_at",
  ],
  keyLength: 2,
  scopeLength: 0,
};

/**
 * The values stand in the order of the columns of SESSIONS and have to be changed together with
 * them.
 */
export function sessionRow(
  workflowId: string,
  session: Omit<ConversationSession, "messages">,
  isActive: boolean,
): SyncedRow {
  // Flags are stored as 1 and 0, since node:sqlite binds no booleans. Missing settings become
  // "{}", not NULL.
  return [
    workflowId,
    session.conversationId,
    session.contextKey,
    isActive ? 1 : 0,
    session.title,
    session.titleLocked === true ? 1 : 0,
    JSON.stringify(session.composerParamValues ?? {}),
    JSON.stringify(session.toolPermissionPolicies ?? {}),
    session.createdAt,
    session.updatedAt,
  ];
}

/**
 * A message id has to be unique within its conversation only. The scope is the first two columns,
 * so a sync touches the messages of one conversation and no others.
 */
export const MESSAGES: SyncedTable = {
  name: "conversation_messages",
  columns: [
    "workflow_id",
    "conversation_id",
    "message_id",
    "message_order",
    "role",
    "status",
    "content",
    "message_json",
    "created_at",
    "updated_at",
  ],
  keyLength: 3,
  scopeLength: 2,
};

/**
 * The order is the place of the message in its conversation, counted from 0; the message itself
 * doesn't know it.
 */
export function messageRow(
  workflowId: string,
  conversationId: string,
  message: ConversationMessage,
  order: number,
): SyncedRow {
  // The whole message stands in message_json. The columns beside it repeat some of its fields, so
  // both have to be written from the same message.
  return [
    workflowId,
    conversationId,
    message.id,
    order,
    message.role,
    message.status,
    message.content,
    JSON.stringify(message),
    message.createdAt,
    message.updatedAt,
  ];
}

/**
 * Key and scope work as they do for messages: three columns name a row, the first two the
 * conversation that is synced.
 */
export const QUEUED_INPUTS: SyncedTable = {
  name: "conversation_queued_inputs",
  columns: [
    "workflow_id",
    "conversation_id",
    "queued_input_id",
    "queued_input_order",
    "message_text",
    "args_json",
    "queued_input_json",
    "created_at",
    "updated_at",
  ],
  keyLength: 3,
  scopeLength: 2,
};

/**
 * As with messages, the JSON holds the full input and the order comes from the caller.
 */
export function queuedInputRow(
  workflowId: string,
  conversationId: string,
  input: ConversationQueuedInput,
  order: number,
): SyncedRow {
  return [
    workflowId,
    conversationId,
    input.id,
    order,
    input.messageText,
    JSON.stringify(input.args),
    JSON.stringify(input),
    input.createdAt,
    input.updatedAt,
  ];
}

/** The local files that a message or a queued input holds. */
export function attachmentRefs(
  kind: "message" | "queued_input",
  workflowId: string,
  conversationId: string,
  record: Pick<ConversationMessage, "id" | "runId" | "attachments">,
): FileRef[] {
  // Returning an empty list drops an attachment, returning an object keeps it as one reference.
  return (record.attachments ?? []).flatMap((attachment) => {
    const file = normalizeWorkflowFileReference(attachment);
    if (file.storage !== "local") return [];
    // A file that names its own workflow or conversation keeps them, while the reference itself
    // belongs to the record that holds it. Only references of messages carry a run and a message
    // id; those of queued inputs leave both out.
    return {
      file: {
        ...file,
        workflowId: file.workflowId ?? workflowId,
        conversationId: file.conversationId ?? conversationId,
      },
      kind,
      refId: record.id,
      workflowId,
      conversationId,
      ...(kind === "message" && { runId: record.runId, messageId: record.id }),
    };
  });
}
