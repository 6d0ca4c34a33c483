/*
 * Turns a stored message that is still running or queued into a failed one: its running items are
 * closed first, then a failure item goes behind them. A message in any other status comes back as
 * the same object.
 */
import { appendFailureOutputItem, finalizeRunningOutputItems } from "../output/index.ts";
import type { ConversationMessage } from "../types.ts";

const INTERRUPTION = {
  message: "The run was interrupted before its final result could be saved.",
  status: "failed",
  error: { orvantaI18n: { namespace: "common", key: "runInterruptedFallback" } },
};

/** A stored message is never running: after a restart nothing would end it. */
export function sanitizeStoredConversationMessage(
  message: ConversationMessage,
): ConversationMessage {
  if (message.status !== "running" && message.status !== "queued") return message;
  const { role, items = [] } = message;
  const content = message.content.trim() === "" ? "" : message.content;
  // An assistant message with text but no items gets no failure item.
  const showsItems = role === "assistant" && (content === "" || items.length > 0);
  return {
    ...message,
    content,
    items: showsItems
      ? appendFailureOutputItem(finalizeRunningOutputItems(items), INTERRUPTION)
      : message.items,
    status: "failed",
    requestId: undefined,
  };
}
