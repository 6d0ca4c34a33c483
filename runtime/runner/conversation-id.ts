import { isRecord, readFilledString, readTrimmedString } from "@orvanta/shared/json";

/** The conversation that a program's input or result names, in either spelling. */
export function readConversationId(value: unknown): string | undefined {
  if (!isRecord(value)) return undefined;
  return readFilledString(value.conversationId) ?? readFilledString(value.conversation_id);
}

/** The conversation that a run belongs to: the caller's choice, that of the input, or a new one. */
export function resolveExecutorConversationId(
  requestedId: string | undefined,
  input: unknown,
): string {
  return (
    readTrimmedString(requestedId) ??
    readTrimmedString(readConversationId(input)) ??
    crypto.randomUUID()
  );
}
