/*
 * Gives the endpoint factory the wire shapes of a chat completion, as one reply or as a stream. A
 * stream sends nothing ahead of the answer, then a chunk for each piece, and closes with a finish
 * chunk, a usage chunk and the literal [DONE].
 */
import { createVendorEndpoint, type SpokenAnswer } from "./vendor.ts";

/** OpenAI's chat completions. */
export const chatCompletions = createVendorEndpoint({
  createReply: (answer) => ({
    id: answer.id,
    model: answer.modelId,
    object: "chat.completion",
    choices: [
      { index: 0, message: { role: "assistant", content: answer.text }, finish_reason: "stop" },
    ],
    usage: createUsage(answer),
  }),
  createFirstEvents: () => [],
  createPieceEvent: (content, answer) => createChunk(answer, { delta: { content } }),
  createLastEvents: (answer) => [
    createChunk(answer, { delta: {}, finish_reason: "stop" }),
    { ...createChunk(answer), usage: createUsage(answer) },
    "[DONE]",
  ],
});

/**
 * Without a choice the list of choices is empty, as in the usage chunk. The choice is spread last,
 * so its finish_reason replaces the null.
 */
function createChunk({ id, modelId }: SpokenAnswer, choice?: object) {
  return {
    id,
    model: modelId,
    object: "chat.completion.chunk",
    choices: choice ? [{ index: 0, finish_reason: null, ...choice }] : [],
  };
}

function createUsage({ inputTokens, outputTokens }: SpokenAnswer) {
  return {
    prompt_tokens: inputTokens,
    completion_tokens: outputTokens,
    total_tokens: inputTokens + outputTokens,
  };
}
