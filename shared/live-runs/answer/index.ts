export {
  addAnswerOutput,
  applyEventToAnswer,
  completeAnswer,
  failAnswer,
  readAnswerChange,
  type AnswerEnd,
  type ConversationOutput,
} from "./answer-changes.ts";
export { readAnswerEnd } from "./answer-end.ts";
export { sanitizeStoredConversationMessage } from "./interrupted-answer.ts";
