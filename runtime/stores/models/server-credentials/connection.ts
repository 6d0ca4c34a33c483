/*
 * Finds the server address and token that requests for credentials use. Two pairs of environment
 * variables are tried in order, then the saved sign-in, and whichever is found first goes through
 * the same check of the address. Each kind of failure has a message key of its own.
 */
import { readOrvantaCliAuthConfigSync } from "@orvanta/shared/auth-config";
import { createCredentialError } from "./errors.ts";
import type { ServerLLMConnection } from "./types.ts";

/** The server that the environment names, else the one of the saved sign-in. */
export function resolveServerLLMConnection(
  env: Record<string, string | undefined> = process.env,
): ServerLLMConnection {
  // A half-set first pair throws here even when the second is complete.
  const connection =
    readConnectionPair(env, "WORKFLOW_LLM_SERVER_URL", "WORKFLOW_LLM_SERVER_TOKEN") ??
    readConnectionPair(env, "ORVANTA_SERVER_URL", "ORVANTA_SERVER_ADMIN_KEY");
  if (connection) return connection;
  const { serverUrl, apiKey } = readOrvantaCliAuthConfigSync(env);
  if (serverUrl && apiKey) return normalizeConnection(serverUrl, apiKey);
  throw createCredentialError(
    "input_validation",
    "Orvanta Server login is not configured. Sign in to the server in the App or workspace CLI first.",
    "orvantaServerLoginRequired",
  );
}

/** Half a pair is a mistake that must not end at another server. */
function readConnectionPair(
  env: Record<string, string | undefined>,
  urlName: string,
  tokenName: string,
): ServerLLMConnection | undefined {
  // Blank counts as unset: an address with a token of spaces is half a pair and throws.
  const serverUrl = env[urlName]?.trim();
  const token = env[tokenName]?.trim();
  if (!serverUrl && !token) return undefined;
  if (serverUrl && token) return normalizeConnection(serverUrl, token);
  const names = `${urlName}/${tokenName}`;
  throw createCredentialError(
    "input_validation",
    `${names} must be configured together.`,
    "orvantaServerConnectionPairRequired",
    { values: { names } },
  );
}

function normalizeConnection(serverUrl: string, token: string): ServerLLMConnection {
  // Gives null for text that is no URL, where the constructor would throw.
  const url = URL.parse(serverUrl);
  if (!url) {
    throw createCredentialError(
      "input_validation",
      "The Orvanta Server URL is invalid.",
      "orvantaServerUrlInvalid",
    );
  }
  if (url.protocol !== "http:" && url.protocol !== "https:") {
    throw createCredentialError(
      "input_validation",
      "The Orvanta Server URL must use HTTP or HTTPS.",
      "orvantaServerUrlProtocolInvalid",
    );
  }
  // A bare host parses with the path "/", which is cut off here.
  return { serverUrl: url.href.replace(/\/$/, ""), token: token.trim() };
}

/**
 * Exactly one slash joins the two: "/base//" and "//x" give "/base/x".
 */
export function joinServerUrl(serverUrl: string, path: string): string {
  return `${serverUrl.replace(/\/+$/, "")}/${path.replace(/^\/+/, "")}`;
}
