/*
 * Lists the model configurations that an account can use, each with a path on the relay and a
 * fresh token for it. The tokens are remembered in the server's state, where the relay looks them
 * up.
 */
import { randomUUID } from "node:crypto";
import type { ServerLLMCredentialCatalog } from "orvanta";
import type { Endpoint } from "../endpoint.ts";
import { STAND_IN_MODELS } from "../models/stand-in.ts";
import type { ServerState } from "../state.ts";

/** The account's model configurations: one for each protocol that the relay speaks. */
const CONFIGURATIONS = [
  { id: "stand-in-openai", name: "Stand-in (OpenAI)", providerType: "openai-responses" },
  { id: "stand-in-anthropic", name: "Stand-in (Anthropic)", providerType: "anthropic" },
] as const;

export const listLLMCredentials: Endpoint<ServerLLMCredentialCatalog> = ({ state }) => ({
  fetchedAt: new Date().toISOString(),
  credentials: CONFIGURATIONS.map((configuration) => ({
    ...configuration,
    platform: "stand-in",
    models: STAND_IN_MODELS,
    modelDetails: STAND_IN_MODELS.map((id) => ({
      id,
      name: id,
      capabilities: { vision: true, webSearch: true, reasoning: false, toolCalling: false },
    })),
    proxyPath: `/relay/${configuration.id}`,
    ...issueToken(state, configuration.id),
  })),
});

/**
 * Listing again issues new tokens and leaves earlier ones to their own expiry. The state keeps the
 * time in milliseconds for the relay to compare, while the answer carries it as an ISO string.
 */
function issueToken(state: ServerState, credentialId: string) {
  const credentialToken = randomUUID();
  const expiresAt = Date.now() + state.credentialLifetimeMs;
  state.credentialTokens.set(credentialToken, { credentialId, expiresAt });
  return { credentialToken, expiresAt: new Date(expiresAt).toISOString() };
}
