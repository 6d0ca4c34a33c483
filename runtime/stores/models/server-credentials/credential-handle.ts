/*
 * Turns one credential of the catalog into a frozen object with which programs create providers or
 * start a proxy bridge. Both ways send through the same credential fetch, which asks the manager
 * for a current token on each request, so a handle outlives the token it was made with. The
 * relay's address is the server's joined with the credential's path.
 */
import type { WorkflowError } from "../../../base/errors/index.ts";
import { createLLMProvider } from "../llm-provider.ts";
import { joinServerUrl } from "./connection.ts";
import { createCredentialError } from "./errors.ts";
import type { ServerLLMCredentialManager } from "./manager.ts";
import type { ServerLLMCredential, ServerLLMCredentialHandle } from "./types.ts";

/** Stands where vendors' clients want a key; the credential takes its place on the way out. */
const PLACEHOLDER_API_KEY = "relay-placeholder-key";

/** What a program may do with a credential. The token and the relay's path stay behind. */
export function createCredentialHandle(
  manager: ServerLLMCredentialManager,
  credential: ServerLLMCredential,
): ServerLLMCredentialHandle {
  const { id, name, platform, providerType, models, modelDetails } = credential;
  const credentialFetch = manager.createCredentialFetch(credential);
  const relayUrl = joinServerUrl(manager.connection.serverUrl, credential.proxyPath);

  // The bridge gets the full address of one endpoint: a relay path "/relay/" of an Anthropic
  // credential ends as "/relay/messages".
  const startBridge = async (signal: AbortSignal | undefined) => {
    const { startLLMProxyBridge } = await import("./proxy-bridge.ts");
    const endpoint = providerType === "anthropic" ? "messages" : "responses";
    return startLLMProxyBridge({
      targetUrl: `${relayUrl.replace(/\/+$/, "")}/${endpoint}`,
      fetchImpl: credentialFetch,
      protocol: providerType,
      signal,
    });
  };

  // Freezing goes down into nested lists and records, so the models and their details are copied
  // first; the manager's own catalog stays unfrozen.
  return deepFreeze({
    id,
    name,
    platform,
    providerType,
    models: [...models],
    modelDetails: structuredClone(modelDetails),

    createProvider({ model, system, defaults, webSearch }) {
      const modelId = model.trim();
      // The catalog check gives each model a detail, even when the server sent none, so a miss
      // means a model of another configuration.
      const detail = modelDetails.find((candidate) => candidate.id === modelId);
      if (!detail) throw createForeignModelError(credential, model);
      // A model that the server told nothing about counts as having no web search and is refused
      // here, too.
      if (webSearch && !detail.capabilities.webSearch) {
        throw createCredentialError(
          "input_validation",
          `Model "${modelId}" does not support web search.`,
          "serverAiModelWebSearchUnsupported",
          { values: { model: modelId }, metadata: { credentialId: id, model: modelId } },
        );
      }
      return createLLMProvider({
        type: providerType,
        apiKey: PLACEHOLDER_API_KEY,
        baseURL: relayUrl,
        model: modelId,
        system,
        defaults,
        webSearch,
        fetch: credentialFetch,
      });
    },

    async startOpenAIProxyBridge({ signal } = {}) {
      // Narrower than startLLMProxyBridge, which serves either protocol: an Anthropic credential
      // is refused before the bridge is loaded.
      if (providerType !== "openai-responses") {
        throw createCredentialError(
          "input_validation",
          `AI configuration "${name}" does not support the OpenAI Responses proxy bridge.`,
          "serverAiResponsesProxyUnsupported",
          { values: { configuration: name }, metadata: { credentialId: id, providerType } },
        );
      }
      return startBridge(signal);
    },

    startLLMProxyBridge: async ({ signal } = {}) => startBridge(signal),
  } satisfies ServerLLMCredentialHandle);
}

function createForeignModelError({ id, name }: ServerLLMCredential, model: string): WorkflowError {
  return createCredentialError(
    "input_validation",
    `Model "${model}" does not belong to AI configuration "${name}".`,
    "serverAiModelNotInConfiguration",
    { values: { model, configuration: name }, metadata: { credentialId: id, model } },
  );
}

function deepFreeze<T extends object>(record: T): Readonly<T> {
  for (const value of Object.values(record)) {
    // Functions are passed over and stay unfrozen. The recursion does not detect cycles, so it
    // needs plain, tree-shaped data.
    if (typeof value === "object" && value !== null) deepFreeze(value);
  }
  return Object.freeze(record);
}
