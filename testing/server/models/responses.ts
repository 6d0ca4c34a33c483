/*
 * Gives the endpoint factory the shapes of the Responses API. A stream opens with a response in
 * progress, sends a delta for each piece and closes with the completed response, which repeats the
 * whole text. A reply that isn't streamed is that same completed object.
 */
import { createVendorEndpoint, type SpokenAnswer } from "./vendor.ts";

/** OpenAI's Responses API. */
export const responses = createVendorEndpoint({
  createReply: (answer) => createResponse(answer, "completed"),
  createFirstEvents: (answer) => [
    { type: "response.created", response: createResponse(answer, "in_progress") },
  ],
  createPieceEvent: (delta, { id }) => ({
    type: "response.output_text.delta",
    item_id: `${id}-message`,
    output_index: 0,
    content_index: 0,
    delta,
  }),
  createLastEvents: (answer) => [
    { type: "response.completed", response: createResponse(answer, "completed") },
  ],
});

/**
 * In progress, the output is empty and no output tokens are counted yet. The message id has to
 * match the item_id of the deltas.
 */
function createResponse(answer: SpokenAnswer, status: "in_progress" | "completed") {
  const { id, modelId, text, inputTokens, outputTokens } = answer;
  const message = {
    id: `${id}-message`,
    type: "message",
    role: "assistant",
    status,
    content: [{ type: "output_text", text, annotations: [] }],
  };
  return {
    id,
    object: "response",
    model: modelId,
    status,
    error: null,
    output: status === "completed" ? [message] : [],
    usage: {
      input_tokens: inputTokens,
      output_tokens: outputTokens,
      total_tokens: inputTokens + outputTokens,
    },
  };
}
