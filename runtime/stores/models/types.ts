import type { WorkflowContext } from "../../core/run/context.ts";

/** The protocol that a provider's vendor speaks. */
export type LLMProviderType = "openai-completion" | "openai-responses" | "anthropic";

export interface WorkflowLLMMessage {
  role: "system" | "user" | "assistant" | "tool";
  /**
   * A text, or a list of parts: `{ type: "text", text }`, `{ type: "image", image }` with a web address, a
   * data URL, base64 or bytes, and anything else in the vendor's own form.
   */
  content: string | Record<string, unknown>[];
}

/** A setting that the vendor's protocol or the model doesn't know is left out. */
export interface WorkflowLLMChatInput {
  /** Used only when `messages` is absent. */
  prompt?: string;
  messages?: WorkflowLLMMessage[];
  system?: string;
  temperature?: number;
  topP?: number;
  topK?: number;
  presencePenalty?: number;
  frequencyPenalty?: number;
  maxOutputTokens?: number;
  stopSequences?: string[];
  seed?: number;
  /** How often a request is sent again when the vendor is busy or can't be reached; 2 when absent. */
  maxRetries?: number;
  /** The most milliseconds that the whole answer may take; without it there is no limit. */
  timeout?: number;
  headers?: Record<string, string>;
  /** Further fields of the vendor's request, in the vendor's own form. */
  providerOptions?: Record<string, unknown>;
  abortSignal?: AbortSignal;
}

interface WorkflowLLMAnswerEnd {
  finishReason?: string;
  usage?: Record<string, unknown>;
  providerMetadata?: Record<string, unknown>;
}

export interface WorkflowLLMChatResult extends WorkflowLLMAnswerEnd {
  text: string;
}

/** The pieces of an answer in order, then one "finish". */
export type WorkflowLLMStreamChunk =
  { type: "text-delta"; text: string } | (WorkflowLLMAnswerEnd & { type: "finish" });

export interface WorkflowLLMProvider {
  name: string;
  chat(input: WorkflowLLMChatInput): Promise<WorkflowLLMChatResult>;
  stream(input: WorkflowLLMChatInput): AsyncIterable<WorkflowLLMStreamChunk>;
}

/** Names a provider of the run's registry, and what serves when the run lacks it. */
export interface WorkflowLLMProviderRef {
  kind: "llm-provider-ref";
  id: string;
  fallback?: WorkflowLLMProviderSource;
}

export type WorkflowLLMProviderSource =
  | WorkflowLLMProvider
  | string
  | WorkflowLLMProviderRef
  | ((context: WorkflowContext, nodeName: string) => WorkflowLLMProvider | undefined);

export type LLMProviderBinding = string | { providerId: string; modelId: string };

export interface WorkflowProviderRegistry {
  llmProviders?: Record<string, WorkflowLLMProvider>;
  llmProviderBindings?: Record<string, LLMProviderBinding>;
  defaultLLMProviderBinding?: LLMProviderBinding;
  defaultLLMProviderId?: string;
  llm?: WorkflowLLMProvider;
}
