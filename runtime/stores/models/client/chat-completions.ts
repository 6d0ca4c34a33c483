import { STREAM_END, writeMessages, type ModelProtocol, type VendorMessage } from "./protocol.ts";

/** A model that won't answer says so in words of their own. */
interface Words {
  content?: string | null;
  refusal?: string | null;
}

interface ChatCompletion {
  id?: string;
  model?: string;
  choices?: {
    message?: Words;
    /** In place of the message when the answer is streamed. */
    delta?: Words;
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
      messages: joinNeighbours([...system, ...messages]),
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
    const { content, refusal } = choice.message;
    const finishReason = refusal ? "content_filter" : choice.finish_reason;
    return { text: `${content ?? ""}${refusal ?? ""}`, ...readEnd(body, finishReason) };
  },

  async *readStream(events: AsyncIterable<ChatCompletion>) {
    let last: ChatCompletion = {};
    let finishReason: string | undefined;
    let isRefused = false;
    for await (const event of events) {
      if (event === STREAM_END) {
        // Not every server names a reason.
        finishReason ??= "";
        continue;
      }
      const choice = event.choices?.[0];
      const { content, refusal } = choice?.delta ?? {};
      if (content) yield { type: "text-delta", text: content };
      if (refusal) yield { type: "text-delta", text: refusal };
      isRefused ||= Boolean(refusal);
      finishReason = choice?.finish_reason || finishReason;
      // The tokens are counted in an event after the one that ends the answer.
      if (event.usage || !last.usage) last = event;
    }
    if (finishReason === undefined) return;
    yield { type: "finish", ...readEnd(last, isRefused ? "content_filter" : finishReason) };
  },
};

/**
 * Some models refuse two messages of one role in a row, and with them every later question. An answer that has
 * failed leaves such behind.
 */
function joinNeighbours(messages: VendorMessage[]): VendorMessage[] {
  const joined: VendorMessage[] = [];
  for (const message of messages) {
    const last = joined.at(-1);
    if (last?.role !== message.role) joined.push({ ...message });
    else last.content = joinContents(last.content, message.content);
  }
  return joined;
}

/** Texts stay a text, because some models take no parts. */
function joinContents(
  first: VendorMessage["content"],
  second: VendorMessage["content"],
): VendorMessage["content"] {
  if (typeof first === "string" && typeof second === "string") return `${first}\n\n${second}`;
  return [first, second].flatMap((content) =>
    typeof content === "string" ? { type: "text", text: content } : content,
  );
}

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
