/*
 * Translates between the client's own requests and results and the Messages interface of
 * Anthropic. On the way out, createBody drops blank parts and lifts system messages into a field
 * of their own. On the way back, readAnswer takes a whole reply and readStream a series of events,
 * and both finish through readEnd, so either way of asking reports its finish reason, usage and
 * metadata alike. Nothing is kept between calls, because a stream gathers its state in the
 * generator's own variables.
 */
import { isRecord } from "@orvanta/shared/json";
import { writeMessages, type ModelProtocol } from "./protocol.ts";

interface Usage {
  input_tokens?: number;
  output_tokens?: number;
  cache_read_input_tokens?: number | null;
  cache_creation_input_tokens?: number | null;
}

interface Message {
  id?: string;
  model?: string;
  content?: { type: string; text?: string; citations?: unknown[] | null }[];
  stop_reason?: string | null;
  usage?: Usage;
}

interface MessageEvent {
  type?: string;
  message?: Message;
  delta?: { text?: string; citation?: unknown; stop_reason?: string | null };
  usage?: Usage;
}

/**
 * A reason that isn't listed here, or none at all, becomes "other" in readEnd.
 */
const FINISH_REASONS: Record<string, string> = {
  end_turn: "stop",
  stop_sequence: "stop",
  max_tokens: "length",
  model_context_window_exceeded: "length",
  refusal: "content-filter",
  tool_use: "tool-calls",
};

export const anthropicMessages: ModelProtocol = {
  publicBaseURL: "https://api.anthropic.com/v1",
  endpoint: "messages",
  streamSettings: { stream: true },

  createHeaders: (apiKey) => ({ "x-api-key": apiKey, "anthropic-version": "2023-06-01" }),

  createBody(modelId, request) {
    const written = writeMessages(request, {
      text: (text) => ({ type: "text", text }),
      image: (url) => ({ type: "image", source: createImageSource(url) }),
    });
    // The order matters: blank parts leave first, and then the messages that have nothing left.
    // Content of one part with the text " " shrinks to an empty list, which only the second filter
    // can see.
    const messages = written
      .map(({ role, content }) => ({
        role,
        content: Array.isArray(content) ? content.filter(saysSomething) : content,
      }))
      .filter(({ content }) => saysSomething(content));
    // Instructions have a place of their own here, also those that stand among the messages.
    const instructions = messages.filter(({ role }) => role === "system");
    // Flattening one level mixes plain strings and lists of parts, and makes an absent
    // request.system vanish. A system of "A" and a system message "B" end as two text blocks, with
    // A first.
    const system = [request.system ?? [], ...instructions.map(({ content }) => content)]
      .flat()
      .filter(saysSomething)
      .map((part) => (typeof part === "string" ? { type: "text", text: part } : part));
    // A setting that the request leaves out is undefined here and disappears when the body is
    // turned into JSON.
    return {
      model: modelId,
      system: system.length > 0 ? system : undefined,
      messages: messages.filter(({ role }) => role !== "system"),
      tools: request.tools && Object.values(request.tools),
      max_tokens: request.maxOutputTokens ?? readMostOutputTokens(modelId),
      temperature: request.temperature,
      top_p: request.topP,
      top_k: request.topK,
      stop_sequences: request.stopSequences,
    };
  },

  readAnswer(body: Message) {
    if (!body.content) return undefined;
    const text = body.content.map((block) => (block.type === "text" ? block.text : "")).join("");
    const citations = body.content.flatMap((block) => block.citations ?? []);
    return { text, ...readEnd(body, citations) };
  },

  async *readStream(events: AsyncIterable<MessageEvent>) {
    let answer: Message = {};
    const citations: unknown[] = [];
    for await (const { type, message, delta, usage } of events) {
      // This replaces all that was gathered before, so the event with the message has to come
      // ahead of those with a stop reason or usage.
      if (message) answer = message;
      if (delta?.text) yield { type: "text-delta", text: delta.text };
      if (delta?.citation) citations.push(delta.citation);
      if (delta?.stop_reason) answer.stop_reason = delta.stop_reason;
      // Later counts win by name and the others stay: 10 input and 1 output tokens, followed by 25
      // output tokens alone, give 10 and 25.
      if (usage) answer.usage = { ...answer.usage, ...usage };
      // Without this event no finish is given, and streamText then reports the answer as
      // incomplete.
      if (type === "message_stop") yield { type: "finish", ...readEnd(answer, citations) };
    }
  },
};

/** The vendor refuses a blank text, such as that of a picture without words, and with it every later question. */
function saysSomething(content: unknown): boolean {
  if (Array.isArray(content)) return content.length > 0;
  // Parts of another type, such as images, stay objects here and so count as saying something.
  const text = isRecord(content) && content.type === "text" ? content.text : content;
  return typeof text !== "string" || text.trim() !== "";
}

/** The vendor wants a limit in every request; without a choice it is the most that a model can write. */
function readMostOutputTokens(modelId: string): number {
  // Examples: "claude-3-5-haiku" gets 8192, "claude-3-opus" 4096, and a name that fits neither
  // pattern 32,000.
  if (modelId.startsWith("claude-3-5")) return 8192;
  return /^claude-(2|instant|3-(opus|sonnet|haiku))/.test(modelId) ? 4096 : 32_000;
}

function createImageSource(url: string) {
  // An address that doesn't match leaves data undefined and is passed on as a URL.
  const [, mediaType, data] = /^data:([^;,]*);base64,(.*)$/s.exec(url) ?? [];
  return data === undefined
    ? { type: "url", url }
    : { type: "base64", media_type: mediaType, data };
}

function readEnd({ id, model, stop_reason, usage }: Message, citations: unknown[]) {
  return {
    finishReason: FINISH_REASONS[stop_reason ?? ""] ?? "other",
    usage: usage && readUsage(usage),
    /** The citations tell where the model found what it says. */
    providerMetadata: { id, model, citations },
  };
}

/** The vendor counts what went through its cache apart from the other tokens of the request. */
function readUsage(usage: Usage) {
  const cachedInputTokens = usage.cache_read_input_tokens ?? 0;
  const cacheCreationTokens = usage.cache_creation_input_tokens ?? 0;
  // With 10 plain, 90 cached and 20 newly cached tokens, inputTokens is 120, so the two cache
  // counts are shares of it and must not be added again.
  const inputTokens = (usage.input_tokens ?? 0) + cachedInputTokens + cacheCreationTokens;
  const outputTokens = usage.output_tokens ?? 0;
  const totalTokens = inputTokens + outputTokens;
  return { inputTokens, outputTokens, totalTokens, cachedInputTokens, cacheCreationTokens };
}
