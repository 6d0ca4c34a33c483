/** What is kept of conversations: the rules for their records, without the database. */
import { isRecord } from "@orvanta/shared/json";
import type { WorkflowToolPermissionPolicyMap } from "orvanta";
import { normalizeIsoString, sanitizeStringRecord } from "./columns.ts";
import { normalizeWorkflowFileReferences } from "./file-references.ts";
import { INTERRUPTED_RUN_MESSAGE } from "./run-records.ts";
import type {
  ConversationMessage,
  ConversationMessageStatus,
  ConversationQueuedInput,
  ConversationSession,
  WorkflowConversations,
} from "./types.ts";

export const MAX_CONVERSATION_SESSIONS_PER_WORKFLOW = 120;
export const MAX_CONVERSATION_MESSAGES_PER_SESSION = 320;
export const MAX_QUEUED_INPUTS_PER_SESSION = 24;

const MESSAGE_STATUSES: unknown[] = ["queued", "running", "success", "failed"];

/** A stored message is never running: after a restart nothing would end it. */
export function sanitizeConversationMessage(message: ConversationMessage): ConversationMessage {
  if (message.status !== "running" && message.status !== "queued") return message;
  const { requestId: _request, ...kept } = message;
  return {
    ...kept,
    content: message.content === "" ? INTERRUPTED_RUN_MESSAGE : message.content,
    status: "failed",
    updatedAt: new Date().toISOString(),
  };
}

export function sanitizeConversationSession(session: ConversationSession): ConversationSession {
  const { composerParamValues, toolPermissionPolicies, queuedInputs, ...kept } = session;
  return {
    ...kept,
    ...optional(
      "composerParamValues",
      normalizeConversationComposerParamValues(composerParamValues),
    ),
    ...optional(
      "toolPermissionPolicies",
      normalizeConversationToolPermissionPolicies(toolPermissionPolicies),
    ),
    messages: session.messages.map(sanitizeConversationMessage),
    ...optional(
      "queuedInputs",
      queuedInputs?.map(normalizeConversationQueuedInput).filter((input) => !!input),
    ),
  };
}

/** Keeps the newest of everything, and exactly one active session for each context. */
export function trimWorkflowConversationState(state: WorkflowConversations): WorkflowConversations {
  const sessions = state.sessions
    .map(trimConversationSession)
    .sort((a, b) => compareTexts(b.updatedAt, a.updatedAt))
    .slice(0, MAX_CONVERSATION_SESSIONS_PER_WORKFLOW);

  const isKept = sessions.some(
    ({ conversationId }) => conversationId === state.activeConversationId,
  );
  const activeConversationId = isKept
    ? state.activeConversationId
    : (readActiveConversationId(state, "") ?? sessions[0]?.conversationId);

  const trimmed = { ...state, activeConversationId, sessions };
  const contexts = Map.groupBy(sessions, (session) => session.contextKey);
  const activeConversationIds = Object.fromEntries(
    Array.from(contexts, ([contextKey, [newest, ...older]]) => {
      const requested = readActiveConversationId(trimmed, contextKey);
      const active = older.find(({ conversationId }) => conversationId === requested) ?? newest!;
      return [contextKey, active.conversationId];
    }),
  );
  return { activeConversationId, activeConversationIds, sessions };
}

function trimConversationSession(session: ConversationSession): ConversationSession {
  return {
    ...session,
    contextKey: normalizeContextKey(session.contextKey),
    messages: session.messages.slice(-MAX_CONVERSATION_MESSAGES_PER_SESSION),
    ...optional("queuedInputs", session.queuedInputs?.slice(0, MAX_QUEUED_INPUTS_PER_SESSION)),
  };
}

/** The active session of a context, whether or not a session has that id. */
export function readActiveConversationId(
  { activeConversationId, activeConversationIds, sessions }: WorkflowConversations,
  contextKey: string,
): string | undefined {
  if (activeConversationIds && Object.hasOwn(activeConversationIds, contextKey)) {
    return activeConversationIds[contextKey];
  }
  const active = sessions.find((session) => session.conversationId === activeConversationId);
  return active && normalizeContextKey(active.contextKey) === contextKey
    ? activeConversationId
    : undefined;
}

export function normalizeContextKey(value: unknown): string {
  return typeof value === "string" ? value.trim() : "";
}

export function normalizeConversationComposerParamValues(
  value: unknown,
): Record<string, string> | undefined {
  return nonEmpty(sanitizeStringRecord(value));
}

export function normalizeConversationToolPermissionPolicies(
  value: unknown,
): WorkflowToolPermissionPolicyMap | undefined {
  if (!isRecord(value)) return undefined;
  const policies = Object.entries(value).flatMap(([tool, policy]) => {
    if (tool.trim() === "" || !isRecord(policy)) return [];
    const { enabled, autoApprove } = policy;
    return [
      [
        tool,
        {
          ...(typeof enabled === "boolean" && { enabled }),
          ...(typeof autoApprove === "boolean" && { autoApprove }),
        },
      ],
    ];
  });
  return nonEmpty(Object.fromEntries(policies));
}

/** A stored message; undefined for anything that is none. */
export function normalizeConversationMessage(value: unknown): ConversationMessage | undefined {
  if (!isRecord(value) || typeof value.id !== "string") return undefined;
  const { id, content, items, runId, requestId, tokenUsage } = value;
  const status = MESSAGE_STATUSES.includes(value.status) ? value.status : "success";
  return {
    id,
    role: value.role === "user" ? "user" : "assistant",
    content: typeof content === "string" ? content : "",
    ...(Array.isArray(items) && { items }),
    status: status as ConversationMessageStatus,
    createdAt: normalizeIsoString(value.createdAt),
    updatedAt: normalizeIsoString(value.updatedAt),
    ...(typeof runId === "string" && { runId }),
    ...(typeof requestId === "string" && { requestId }),
    ...optional("attachments", normalizeWorkflowFileReferences(value.attachments)),
    ...optional("tokenUsage", tokenUsage as ConversationMessage["tokenUsage"]),
  };
}

export function normalizeConversationQueuedInput(
  value: unknown,
): ConversationQueuedInput | undefined {
  if (!isRecord(value) || typeof value.id !== "string") return undefined;
  const { id, args, messageText } = value;
  const createdAt = normalizeIsoString(value.createdAt);
  return {
    id,
    args: Array.isArray(args) ? args.map(String) : [],
    messageText: typeof messageText === "string" ? messageText : "",
    ...optional("attachments", normalizeWorkflowFileReferences(value.attachments)),
    createdAt,
    updatedAt: normalizeIsoString(value.updatedAt, createdAt),
  };
}

/** A member that is left out when it has no value. */
function optional<Name extends string, Value>(
  name: Name,
  value: Value | undefined,
): { [name in Name]?: Value } {
  return value === undefined ? {} : ({ [name]: value } as { [name in Name]: Value });
}

function nonEmpty<T extends object>(record: T): T | undefined {
  return Object.keys(record).length > 0 ? record : undefined;
}

function compareTexts(a: string, b: string): number {
  return a === b ? 0 : a < b ? -1 : 1;
}
