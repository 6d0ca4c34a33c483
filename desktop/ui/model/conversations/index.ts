/** All conversations of the page as one value, and everything that changes it. */
export { addStoredConversations, findConversationChanges } from "./changes.ts";
export {
  createAssistantTargetContextKey,
  readContextTarget,
  readCurrentConversationContextKey,
} from "./contexts.ts";
export {
  buildDefaultConversationArgs,
  listParamsBesideMessage,
  readConversationArgs,
  readDefaultInput,
  type DefaultInput,
} from "./default-input.ts";
export { normalizeWorkflowConversations } from "./normalize.ts";
export {
  isConversationInputQueueEnabledForStructure,
  hasRoomForQueuedInput,
  createConversationQueuedInput,
  enqueueConversationInput,
  dequeueConversationInput,
  reorderConversationQueuedInputs,
} from "./queue.ts";
export { rebindWorkflowConversations } from "./rebind.ts";
export {
  readConversationAssistantItems,
  findActiveConversationRequestId,
  isConversationRequestActive,
  markOpenAnswer,
} from "./requests.ts";
export { applyRuntimeEventToConversations, isStoppedElsewhere } from "./runtime-events.ts";
export {
  appendConversationMessages,
  compareConversationSessionsByCreatedAtDesc,
  createConversationSession,
  ensureWorkflowConversationState,
  findConversationOfContext,
  findReusableBlankConversationSession,
  findSession,
  isConversationSessionRunning,
  listConversationsOfContext,
  updateConversationSession,
  updateWorkflowConversationState,
} from "./sessions.ts";
export { sanitizeStoredConversationSession } from "./stored-form.ts";
export {
  createConversationTitle,
  formatConversationDisplayTitle,
  isBlankConversationTitle,
  readEditableConversationTitle,
} from "./titles.ts";
export { readWorkflowToolPermissionPolicies } from "./tool-policies.ts";
export {
  appendConversationAssistantOutput,
  createConversationTurnMessages,
  resumeConversationAnswer,
  syncWaitingConversationRun,
  syncCompletedConversationRun,
  failConversationRun,
} from "./turns.ts";
export type * from "./types.ts";
