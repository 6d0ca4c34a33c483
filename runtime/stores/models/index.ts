import type { ServerLLMCredentialHandle } from "./server-credentials/types.ts";

export {
  createLLMProviderFromWorkflowEnv,
  parseLLMProviderType,
  readOptionalWorkflowEnv,
  readRequiredWorkflowEnv,
} from "./llm-environment.ts";
export {
  createLLMProvider,
  DEFAULT_LLM_MODELS,
  LLM_PROVIDER_TYPES,
  ModelClientLLMProvider,
  type LLMProviderOptions,
} from "./llm-provider.ts";
export {
  createLLMProviderModelKey,
  createLLMProviderRef,
  getLLMProvider,
  resolveLLMProvider,
} from "./provider-selection.ts";
export {
  createTokenUsageReportingLLMProvider,
  reportLLMTokenUsage,
} from "./token-usage-reporting.ts";
export type * from "./server-credentials/types.ts";
export type * from "./types.ts";

/** The model configurations that the Orvanta Server grants to the account that is signed in. */
export async function getServerLLMCredentials(options?: {
  signal?: AbortSignal;
}): Promise<ServerLLMCredentialHandle[]> {
  const serverCredentials = await import("./server-credentials/index.ts");
  return serverCredentials.getServerLLMCredentials(options);
}
