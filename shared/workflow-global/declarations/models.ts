/** Model providers, and the model credentials that an Orvanta Server issues. */
export const MODEL_DECLARATIONS = `
declare interface WorkflowLLMChatInput {
  /** Used only when there are no messages. */
  prompt?: string;
  messages?: unknown[];
  system?: string;
  temperature?: number;
  topP?: number;
  topK?: number;
  presencePenalty?: number;
  frequencyPenalty?: number;
  maxOutputTokens?: number;
  stopSequences?: string[];
  seed?: number;
  maxRetries?: number;
  /** The most milliseconds that the whole answer may take. */
  timeout?: number;
  headers?: Record<string, string>;
  providerOptions?: Record<string, unknown>;
  abortSignal?: AbortSignal;
}

declare interface WorkflowLLMChatResult {
  text: string;
  finishReason?: string;
  usage?: unknown;
  providerMetadata?: unknown;
}

/** The pieces of an answer in order, then one "finish". */
declare type WorkflowLLMStreamChunk =
  | { type: "text-delta"; text: string }
  | { type: "finish"; finishReason?: string; usage?: unknown; providerMetadata?: unknown };

declare interface WorkflowLLMProvider {
  name: string;
  chat(input: WorkflowLLMChatInput): Promise<WorkflowLLMChatResult>;
  stream(input: WorkflowLLMChatInput): AsyncIterable<WorkflowLLMStreamChunk>;
}

declare interface WorkflowLLMProviderRef {
  kind: "llm-provider-ref";
  id: string;
  fallback?: WorkflowLLMProviderSource;
}

declare type WorkflowLLMProviderSource =
  | WorkflowLLMProvider
  | string
  | WorkflowLLMProviderRef
  | ((context: WorkflowContext, nodeName: string) => WorkflowLLMProvider | undefined);

declare type LLMProviderBinding = string | { providerId: string; modelId: string };

declare interface WorkflowProviderRegistry {
  llmProviders?: Record<string, WorkflowLLMProvider>;
  llmProviderBindings?: Record<string, LLMProviderBinding>;
  defaultLLMProviderBinding?: LLMProviderBinding;
  defaultLLMProviderId?: string;
  llm?: WorkflowLLMProvider;
}

declare interface ServerLLMModelDetail {
  id: string;
  name: string;
  capabilities: { vision: boolean; webSearch: boolean; reasoning: boolean; toolCalling: boolean };
}

/** A loopback address through which another program can use the credential. */
declare interface LLMProxyBridge {
  baseUrl: string;
  apiKey: string;
  close(): Promise<void>;
}

/** One model configuration that the server grants to the account that is signed in. */
declare interface ServerLLMCredentialHandle {
  readonly id: string;
  readonly name: string;
  readonly platform: string;
  readonly providerType: "anthropic" | "openai-responses";
  readonly models: readonly string[];
  readonly modelDetails: readonly ServerLLMModelDetail[];
  createProvider(options: {
    model: string;
    system?: string;
    defaults?: WorkflowLLMChatInput;
    webSearch?: boolean;
  }): WorkflowLLMProvider;
  startOpenAIProxyBridge(options?: { signal?: AbortSignal }): Promise<LLMProxyBridge>;
  startLLMProxyBridge(options?: { signal?: AbortSignal }): Promise<LLMProxyBridge>;
}
`;
