import { isRecord } from "@orvanta/shared/json";
import { readText } from "../nodes/index.ts";

/** The conversation that a program's input or result names, in either spelling. */
export function readConversationId(value: unknown): string | undefined {
  if (!isRecord(value)) return undefined;
  return [value.conversationId, value.conversation_id].find(
    (id): id is string => readText(id) !== undefined,
  );
}

/** The conversation that a run belongs to: the caller's choice, that of the input, or a new one. */
export function resolveExecutorConversationId(
  requestedId: string | undefined,
  input: unknown,
): string {
  return readText(requestedId) ?? readText(readConversationId(input)) ?? crypto.randomUUID();
}
