/*
 * Builds a chat provider for one of three vendor protocols and turns each call into a request to
 * that protocol's client. The factory checks the options at once and hands over a function that
 * loads the client; the class runs it on the first chat or stream and keeps the promise for later
 * calls. Each request is merged from the provider's defaults and the call's input. Failures of
 * opening, building or sending come out as a WorkflowError that names the provider.
 */
import type { HttpRequestOperation } from "@orvanta/shared/http-request";
import { WorkflowError, type WorkflowErrorType } from "../../base/errors/index.ts";
import type { LanguageModel } from "./client/language-model.ts";
import type { ModelRequest, VendorTool } from "./client/protocol.ts";
import type {
  LLMProviderType,
  WorkflowLLMChatInput,
  WorkflowLLMChatResult,
  WorkflowLLMProvider,
  WorkflowLLMStreamChunk,
} from "./types.ts";

export const LLM_PROVIDER_TYPES: readonly LLMProviderType[] = [
  "openai-completion",
  "openai-responses",
  "anthropic",
];

/**
 * Used only when the options leave the model undefined; an empty string is passed on as it is. The
 * Record type demands an entry for each protocol, so a new one does not compile without a default.
 */
export const DEFAULT_LLM_MODELS: Record<LLMProviderType, string> = {
  "openai-completion": "gpt-4.1-mini",
  "openai-responses": "gpt-4.1-mini",
  anthropic: "claude-haiku-5-5",
};

/** The other protocol has no web search. */
const WEB_SEARCH_TOOLS: Partial<Record<LLMProviderType, VendorTool>> = {
  "openai-responses": { type: "web_search", search_context_size: "medium" },
  anthropic: { type: "web_search_20250305", name: "web_search", max_uses: 5 },
};

export interface LLMProviderOptions {
  type: LLMProviderType;
  apiKey: string;
  /** Up to and including the version: "https://api.example.com/v1". */
  baseURL?: string;
  model?: string;
  system?: string;
  defaults?: WorkflowLLMChatInput;
  webSearch?: boolean;
  /** Sends the requests in place of the runtime. */
  fetch?: HttpRequestOperation;
}

/** A provider over a vendor's interface. Nothing is loaded or sent before its first call. */
export function createLLMProvider(options: LLMProviderOptions): ModelClientLLMProvider {
  const { type, apiKey, model: modelId = DEFAULT_LLM_MODELS[type], webSearch, fetch } = options;
  // Comes before the web search check, so that an unknown type from untyped code is reported as
  // such and not as a lack of web search.
  if (!LLM_PROVIDER_TYPES.includes(type)) throw createUnsupportedTypeError(type);
  const webSearchTool = WEB_SEARCH_TOOLS[type];
  if (webSearch && !webSearchTool) {
    throw new WorkflowError({
      type: "input_validation",
      message: "Web search requires the OpenAI Responses or Anthropic provider.",
    });
  }
  const baseURL = options.baseURL?.trim() || undefined;
  return new ModelClientLLMProvider({
    name: type,
    openModel: async () => {
      const { openLanguageModel } = await import("./client/index.ts");
      return openLanguageModel(type, { modelId, apiKey, baseURL, fetch });
    },
    system: options.system,
    defaults: options.defaults,
    tools: webSearch && webSearchTool ? { web_search: webSearchTool } : undefined,
  });
}

interface ModelClientLLMProviderParts {
  name: string;
  openModel(): Promise<LanguageModel>;
  system?: string;
  defaults?: WorkflowLLMChatInput;
  tools?: Record<string, VendorTool>;
}

export class ModelClientLLMProvider implements WorkflowLLMProvider {
  readonly name: string;
  readonly system?: string;
  readonly defaults: WorkflowLLMChatInput;
  readonly tools?: Record<string, VendorTool>;
  readonly #openModel: () => Promise<LanguageModel>;
  /**
   * Holds the promise and not the model, so calls that start together share one opening.
   */
  #model?: Promise<LanguageModel>;

  constructor({ name, openModel, system, defaults = {}, tools }: ModelClientLLMProviderParts) {
    this.name = name;
    this.#openModel = openModel;
    this.system = system;
    this.defaults = defaults;
    this.tools = tools;
  }

  /** The model behind this provider, opened when it is first needed. */
  get model(): Promise<LanguageModel> {
    return (this.#model ??= this.#openModel());
  }

  async chat(input: WorkflowLLMChatInput): Promise<WorkflowLLMChatResult> {
    try {
      // Awaited inside the try, so that a client that fails to load is reported like a failed
      // call.
      const model = await this.model;
      const request = this.#createRequest(input);
      const answer = await model.generateText(request);
      warnOfHalfAnswer(request, answer);
      return answer;
    } catch (failure) {
      throw this.#createError("provider_call", "LLM provider chat call failed.", failure);
    }
  }

  async *stream(input: WorkflowLLMChatInput): AsyncGenerator<WorkflowLLMStreamChunk, void> {
    try {
      const model = await this.model;
      const request = this.#createRequest(input);
      for await (const chunk of model.streamText(request)) {
        // Warns before the chunk is handed on, since a consumer may stop reading at the finish
        // chunk and code after the yield would then not run.
        if (chunk.type === "finish") warnOfHalfAnswer(request, chunk);
        yield chunk;
      }
    } catch (failure) {
      throw this.#createError("stream_interrupted", "LLM provider stream call failed.", failure);
    }
  }

  /** A setting of the input wins even when it is there without a value. A question is no setting. */
  #createRequest(input: WorkflowLLMChatInput): ModelRequest {
    const { prompt, messages, system = this.system } = input;
    // Later entries win. With maxOutputTokens 500 in the defaults, an input without that key sends
    // 500, while one that has it as undefined sends undefined. The last four are written out so
    // that the defaults cannot supply them: an undefined system falls back to the provider's own,
    // and tools are the provider's whatever the call says.
    return { ...this.defaults, ...input, prompt, messages, system, tools: this.tools };
  }

  #createError(type: WorkflowErrorType, message: string, cause: unknown): WorkflowError {
    return new WorkflowError({ type, message, metadata: { provider: this.name }, cause });
  }
}

/** Whoever has set no limit may not know that the vendor has one, for which a model's thoughts count, too. */
function warnOfHalfAnswer(
  { maxOutputTokens }: ModelRequest,
  { finishReason }: { finishReason?: string },
): void {
  // The limit looked at is that of the merged request, so one from the defaults silences the
  // warning, too.
  if (finishReason !== "length" || maxOutputTokens !== undefined) return;
  console.error(
    "[workflow] The model's answer is cut off: it has become too long. Set maxOutputTokens to allow more.",
  );
}

export function createUnsupportedTypeError(providerType: string): WorkflowError {
  return new WorkflowError({
    type: "input_validation",
    message: `Unsupported LLM provider type "${providerType}". Expected one of: ${LLM_PROVIDER_TYPES.join(", ")}.`,
    metadata: { providerType },
  });
}
