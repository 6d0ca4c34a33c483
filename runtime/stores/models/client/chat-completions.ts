import { STREAM_END, writeMessages, type ModelProtocol } from "./protocol.ts";

interface ChatCompletion {
  id?: string;
  model?: string;
  choices?: {
    message?: { content?: string | null };
    /** In place of the message when the answer is streamed. */
    delta?: { content?: string | null };
    finish_reason?: string | null;
  }[];
  usage?: {
    prompt_tokens?: number;
    completion_tokens?: number;
    total_tokens?: number;
    prompt_tokens_details?: { cached_tokens?: number } | null;
    completion_tokens_details?: { reasoning_tokens?: number } | null;
  } | null;
}

const FINISH_REASONS: Record<string, string> = {
  stop: "stop",
  length: "length",
  content_filter: "content-filter",
  tool_calls: "tool-calls",
  function_call: "tool-calls",
};

/** OpenAI's older interface, which most other vendors speak too. */
export const chatCompletions: ModelProtocol = {
  publicBaseURL: "https://api.openai.com/v1",
  endpoint: "chat/completions",
  streamSettings: { stream: true, stream_options: { include_usage: true } },

  createHeaders: (apiKey) => ({ authorization: `Bearer ${apiKey}` }),

  createBody(modelId, request) {
    const messages = writeMessages(request, {
      text: (text) => ({ type: "text", text }),
      image: (url) => ({ type: "image_url", image_url: { url } }),
    });
    const system = request.system ? [{ role: "system", content: request.system }] : [];
    return {
      model: modelId,
      messages: [...system, ...messages],
      temperature: request.temperature,
      max_tokens: request.maxOutputTokens,
      top_p: request.topP,
      presence_penalty: request.presencePenalty,
      frequency_penalty: request.frequencyPenalty,
      stop: request.stopSequences,
      seed: request.seed,
    };
  },

  readAnswer(body: ChatCompletion) {
    const choice = body.choices?.[0];
    if (!choice?.message) return undefined;
    return { text: choice.message.content ?? "", ...readEnd(body, choice.finish_reason) };
  },

  async *readStream(events: AsyncIterable<ChatCompletion>) {
    let last: ChatCompletion = {};
    let finishReason: string | undefined;
    for await (const event of events) {
      if (event === STREAM_END) {
        // Not every server names a reason.
        finishReason ??= "";
        continue;
      }
      const choice = event.choices?.[0];
      if (choice?.delta?.content) yield { type: "text-delta", text: choice.delta.content };
      finishReason = choice?.finish_reason || finishReason;
      // The tokens are counted in an event after the one that ends the answer.
      if (event.usage || !last.usage) last = event;
    }
    if (finishReason !== undefined) yield { type: "finish", ...readEnd(last, finishReason) };
  },
};

function readEnd({ id, model, usage }: ChatCompletion, finishReason: string | null = "") {
  return {
    finishReason: FINISH_REASONS[finishReason ?? ""] ?? "other",
    usage: usage
      ? {
          inputTokens: usage.prompt_tokens,
          outputTokens: usage.completion_tokens,
          totalTokens: usage.total_tokens,
          reasoningTokens: usage.completion_tokens_details?.reasoning_tokens,
          cachedInputTokens: usage.prompt_tokens_details?.cached_tokens,
        }
      : undefined,
    providerMetadata: { id, model },
  };
}
