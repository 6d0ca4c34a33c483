/** What was said in a conversation, and what its run asks now. */
export { PendingQuestion } from "./pending-question.tsx";
export { Transcript } from "./transcript.tsx";
