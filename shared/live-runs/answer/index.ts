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
export { formatAnswer, formatUnknownValue } from "./answered-question.ts";
export { sanitizeStoredConversationMessage } from "./interrupted-answer.ts";
