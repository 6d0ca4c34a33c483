/** The conversations as the page holds and saves them, and what runs bring to them. */
export {
  applyEventsToConversations,
  finishConversationTurn,
  showAnswerSoFar,
} from "./conversation-turns.ts";
export {
  readConversations,
  readOpenConversations,
  updateConversations,
  type ConversationSource,
} from "./conversations-of-source.ts";
export {
  followConversationsTo,
  persistWorkflowConversations,
  saveConversationsAfter,
  sendChanges,
  startFromStoredConversations,
} from "./saving.ts";
