/** What is kept of conversations: one rule for the host, which stores them, and for the page, which shows them. */
export {
  compareByUpdate,
  MAX_CONVERSATION_MESSAGES_PER_SESSION,
  MAX_CONVERSATION_SESSIONS_PER_WORKFLOW,
  MAX_QUEUED_INPUTS_PER_SESSION,
  trimWorkflowConversationState,
} from "./limits.ts";
export { normalizeConversationContextKey, readActiveConversationIdForContext } from "./contexts.ts";
export {
  normalizeConversationComposerParamValues,
  normalizeConversationToolPermissionPolicies,
} from "./choices.ts";
export {
  keepValid,
  readFileReference,
  readFileReferences,
  readMessageFields,
  readQueuedInput,
  type ConversationMessageStatus,
  type ConversationQueuedInput,
  type StoredFileReference,
} from "./records.ts";
