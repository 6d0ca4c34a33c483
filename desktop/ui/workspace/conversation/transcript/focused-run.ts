import type { ConversationMessage } from "../../../model/conversations/index.ts";

/** Whether a message belongs to the run that somebody comes to see. Those of a server may be named after it. */
export function isFocusedRunMessage(message: ConversationMessage, focusedRunId: string): boolean {
  const { id, runId } = message;
  return (
    runId === focusedRunId || id === `assistant-${focusedRunId}` || id === `user-${focusedRunId}`
  );
}
