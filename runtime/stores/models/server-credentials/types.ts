import type { LLMProviderOptions } from "../llm-provider.ts";
import type { LLMProviderType, WorkflowLLMProvider } from "../types.ts";

export interface ServerLLMConnection {
  serverUrl: string;
  token: string;
}

export interface ServerLLMModelDetail {
  id: string;
  name: string;
  capabilities: { vision: boolean; webSearch: boolean; reasoning: boolean; toolCalling: boolean };
}

/** One model configuration of the account, as the server sends it. */
export interface ServerLLMCredential {
  id: string;
  name: string;
  platform: string;
  providerType: Exclude<LLMProviderType, "openai-completion">;
  models: string[];
  modelDetails: ServerLLMModelDetail[];
  /** The path under which the server relays requests to the vendor. */
  proxyPath: string;
  /** What the relay accepts until `expiresAt`. It never leaves the credential manager. */
  credentialToken: string;
  expiresAt: string;
}

export interface ServerLLMCredentialCatalog {
  credentials: ServerLLMCredential[];
  fetchedAt: string;
  /** Configurations that the account has but can't use. */
  warnings?: { id: string; name: string; code: string }[];
}

/** A loopback address through which another program can use a credential. */
export interface LLMProxyBridge {
  readonly baseUrl: string;
  /** A placeholder: programs want a key, the bridge doesn't. */
  readonly apiKey: string;
  close(): Promise<void>;
}

/** What a workflow program gets for each of the account's model configurations. */
export interface ServerLLMCredentialHandle extends Readonly<
  Pick<ServerLLMCredential, "id" | "name" | "platform" | "providerType">
> {
  readonly models: readonly string[];
  readonly modelDetails: readonly ServerLLMModelDetail[];
  createProvider(
    options: { model: string } & Pick<LLMProviderOptions, "system" | "defaults" | "webSearch">,
  ): WorkflowLLMProvider;
  /** Only for configurations that speak the Responses API. */
  startOpenAIProxyBridge(options?: { signal?: AbortSignal }): Promise<LLMProxyBridge>;
  startLLMProxyBridge(options?: { signal?: AbortSignal }): Promise<LLMProxyBridge>;
}
