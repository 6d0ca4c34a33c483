/** All conversations of the page as one value, and everything that changes it. */
export * from "./contexts.ts";
export {
  MAX_CONVERSATION_MESSAGES_PER_SESSION,
  MAX_CONVERSATION_SESSIONS_PER_WORKFLOW,
  MAX_QUEUED_INPUTS_PER_SESSION,
  trimWorkflowConversations,
  trimWorkflowConversationState,
} from "./limits.ts";
export * from "./normalize.ts";
export * from "./queue.ts";
export * from "./rebind.ts";
export * from "./requests.ts";
export * from "./runtime-events.ts";
export {
  appendConversationMessages,
  createConversationSession,
  ensureWorkflowConversationState,
  findReusableBlankConversationSession,
  resolveActiveConversationSession,
  updateConversationSession,
  updateWorkflowConversationState,
} from "./sessions.ts";
export * from "./stored-form.ts";
export * from "./titles.ts";
export * from "./turns.ts";
export type * from "./types.ts";
