import { writeMessages, type JsonBody, type ModelProtocol } from "./protocol.ts";
import { normalizeOpenAIResponsesBody } from "./responses-repair.ts";

/** A reply after its repair. */
interface ModelResponse {
  id?: string;
  model?: string;
  status?: string;
  incomplete_details?: { reason?: string } | null;
  output?: {
    type: string;
    content?: { type: string; text: string; annotations: unknown[] }[];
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
    if (!body.output) return undefined;
    const texts = readTexts(body);
    return { text: texts.map(({ text }) => text).join(""), ...readEnd(body) };
  },

  async *readStream(events: AsyncIterable<ResponseEvent>) {
    for await (const { type, delta, response = {} } of events) {
      if (type === "response.output_text.delta" && delta) yield { type: "text-delta", text: delta };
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

function readTexts({ output = [] }: ModelResponse) {
  return output
    .flatMap(({ type, content }) => (type === "message" && content) || [])
    .filter(({ type }) => type === "output_text");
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
      annotations: readTexts(response).flatMap(({ annotations }) => annotations),
    },
  };
}

function readFinishReason({ status, incomplete_details }: ModelResponse): string {
  if (status !== "incomplete") return "stop";
  return incomplete_details?.reason === "content_filter" ? "content-filter" : "length";
}
