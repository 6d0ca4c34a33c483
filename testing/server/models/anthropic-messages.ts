/*
 * Describes the Messages protocol to the shared vendor endpoint, as a whole reply and as the
 * events of a stream. A stream opens an empty message with one empty text block, adds a delta for
 * each piece, and closes the block before the message. Both ways start from the same message
 * object.
 */
import { createVendorEndpoint, type SpokenAnswer } from "./vendor.ts";

/** Anthropic's Messages API. */
export const anthropicMessages = createVendorEndpoint({
  // The text and the stop reason come after the spread, to replace the empty ones of
  // `createMessage`.
  createReply: (answer) => ({
    ...createMessage(answer),
    content: [{ type: "text", text: answer.text }],
    stop_reason: "end_turn",
  }),
  createFirstEvents: (answer) => [
    { type: "message_start", message: createMessage(answer) },
    { type: "content_block_start", index: 0, content_block: { type: "text", text: "" } },
  ],
  createPieceEvent: (text) => ({
    type: "content_block_delta",
    index: 0,
    delta: { type: "text_delta", text },
  }),
  // The block with index 0 has to be closed before the message ends, and the stop reason, null at
  // the start, follows only now.
  createLastEvents: ({ outputTokens }) => [
    { type: "content_block_stop", index: 0 },
    {
      type: "message_delta",
      delta: { stop_reason: "end_turn" },
      usage: { output_tokens: outputTokens },
    },
    { type: "message_stop" },
  ],
});

/**
 * Without content or stop reason, as a message looks when its stream begins.
 */
function createMessage({ id, modelId, inputTokens, outputTokens }: SpokenAnswer) {
  return {
    id,
    type: "message",
    role: "assistant",
    model: modelId,
    content: [],
    stop_reason: null,
    usage: { input_tokens: inputTokens, output_tokens: outputTokens },
  };
}
