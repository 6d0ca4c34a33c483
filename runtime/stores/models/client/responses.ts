/*
 * Translates between a model request and the JSON of the Responses API. A request goes out through
 * createBody. A whole reply comes back through readAnswer and a streamed one through readStream,
 * and both finish in readEnd, so the finish reason, token counts and annotations are worked out
 * the same way. Nothing is kept between calls.
 */
import { writeMessages, type JsonBody, type ModelProtocol } from "./protocol.ts";
import { normalizeOpenAIResponsesBody } from "./responses-repair.ts";

/** A model that won't answer says so in a part of its own. */
interface ContentPart {
  type: string;
  text?: string;
  refusal?: string;
  annotations?: unknown[];
}

/**
 * Refusal deltas count as text, so a stream says the same words that readAnswer takes from a whole
 * reply. The list is unknown[] so that includes accepts a type that may be undefined.
 */
const TEXT_EVENTS: unknown[] = ["response.output_text.delta", "response.refusal.delta"];

/** A reply after its repair. */
interface ModelResponse {
  id?: string;
  model?: string;
  status?: string;
  incomplete_details?: { reason?: string } | null;
  output?: {
    type: string;
    content?: ContentPart[];
  }[];
  usage?: {
    input_tokens?: number;
    output_tokens?: number;
    total_tokens?: number;
    input_tokens_details?: { cached_tokens?: number } | null;
    output_tokens_details?: { reasoning_tokens?: number } | null;
  } | null;
}

interface ResponseEvent {
  type?: string;
  delta?: string;
  response?: JsonBody;
}

/** OpenAI's newer interface, where the vendor can search the web for the model. */
export const responses: ModelProtocol = {
  publicBaseURL: "https://api.openai.com/v1",
  endpoint: "responses",
  streamSettings: { stream: true },

  createHeaders: (apiKey) => ({ authorization: `Bearer ${apiKey}` }),

  createBody(modelId, request) {
    const input = writeMessages(request, {
      // The API tells what the model said from what it was told by the part's type, so earlier
      // assistant turns must go back as output_text.
      text: (text, role) => ({ type: role === "assistant" ? "output_text" : "input_text", text }),
      image: (url) => ({ type: "input_image", image_url: url }),
    });
    return {
      model: modelId,
      instructions: request.system,
      input,
      tools: request.tools && Object.values(request.tools),
      temperature: request.temperature,
      max_output_tokens: request.maxOutputTokens,
      top_p: request.topP,
    };
  },

  readAnswer(body: ModelResponse) {
    // No output list means no answer, but an empty one is still an answer, with empty text.
    if (!body.output) return undefined;
    const texts = readParts(body).map(({ text, refusal }) => text ?? refusal ?? "");
    return { text: texts.join(""), ...readEnd(body) };
  },

  async *readStream(events: AsyncIterable<ResponseEvent>) {
    for await (const { type, delta, response = {} } of events) {
      if (delta && TEXT_EVENTS.includes(type)) yield { type: "text-delta", text: delta };
      // Other events, response.failed among them, yield nothing here.
      if (type === "response.completed" || type === "response.incomplete") {
        // Only whole replies were repaired on their way here.
        yield {
          type: "finish",
          ...readEnd(normalizeOpenAIResponsesBody(response) as ModelResponse),
        };
      }
    }
  },
};

function readParts({ output = [] }: ModelResponse): ContentPart[] {
  // Items that aren't messages, and messages without content, become empty lists and vanish in the
  // flattening.
  return output
    .flatMap(({ type, content }) => (type === "message" && content) || [])
    .filter(({ type }) => type === "output_text" || type === "refusal");
}

function readEnd(response: ModelResponse) {
  const { id, model, usage } = response;
  return {
    finishReason: readFinishReason(response),
    usage: usage
      ? {
          inputTokens: usage.input_tokens,
          outputTokens: usage.output_tokens,
          totalTokens: usage.total_tokens,
          reasoningTokens: usage.output_tokens_details?.reasoning_tokens,
          cachedInputTokens: usage.input_tokens_details?.cached_tokens,
        }
      : undefined,
    /** The annotations tell where the model found what it says. */
    providerMetadata: {
      id,
      model,
      annotations: readParts(response).flatMap(({ annotations = [] }) => annotations),
    },
  };
}

function readFinishReason(response: ModelResponse): string {
  const { status, incomplete_details } = response;
  // A refusal outranks the status: a completed response with a refusal part is "content-filter".
  // An incomplete one is "length" unless its reason is content_filter.
  if (readParts(response).some(({ type }) => type === "refusal")) return "content-filter";
  if (status !== "incomplete") return "stop";
  return incomplete_details?.reason === "content_filter" ? "content-filter" : "length";
}
