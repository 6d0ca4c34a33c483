/** Providers for programs whose model is named by the environment, usually by the project's `.env`. */
import { getEnv } from "../../base/environment/index.ts";
import { WorkflowError } from "../../base/errors/index.ts";
import { createLLMProvider, createUnsupportedTypeError } from "./llm-provider.ts";
import type { LLMProviderType, WorkflowLLMProvider } from "./types.ts";

/**
 * Keys must be written as parseLLMProviderType leaves a name: lower case, with hyphens for
 * underscores. Spaces stay, so "openai chat" needs an entry beside "openai-chat".
 */
const TYPE_NAMES: Record<string, LLMProviderType> = {
  "openai-completion": "openai-completion",
  "openai-chat": "openai-completion",
  "openai completion": "openai-completion",
  "openai chat": "openai-completion",
  chat: "openai-completion",
  completion: "openai-completion",
  "openai-responses": "openai-responses",
  "openai-response": "openai-responses",
  "openai responses": "openai-responses",
  "openai response": "openai-responses",
  responses: "openai-responses",
  response: "openai-responses",
  anthropic: "anthropic",
  claude: "anthropic",
};

export function createLLMProviderFromWorkflowEnv(): WorkflowLLMProvider {
  // Beside a key that is clearly a model's, this short name may belong to whatever else the program asks.
  const shortBaseURL = getEnv("LLM_API_KEY") ? [] : ["BASE_URL"];
  // The properties are evaluated in order, so when both type and key are missing, the error names
  // LLM_TYPE.
  return createLLMProvider({
    type: parseLLMProviderType(readRequiredWorkflowEnv("LLM_TYPE", ["TYPE"])),
    apiKey: readRequiredWorkflowEnv("LLM_API_KEY", ["API_KEY", "APIKEY"]),
    baseURL: readOptionalWorkflowEnv("LLM_BASE_URL", shortBaseURL),
    model: readOptionalWorkflowEnv("LLM_MODEL", ["MODEL"]),
    defaults: { maxRetries: 1 },
  });
}

export function parseLLMProviderType(text: string): LLMProviderType {
  const name = text.trim().toLowerCase().replaceAll("_", "-");
  // Without hasOwn, a name such as "constructor" would find what the object inherits.
  // "OPENAI_CHAT" becomes "openai-chat" and gives "openai-completion".
  const type = Object.hasOwn(TYPE_NAMES, name) && TYPE_NAMES[name];
  if (type) return type;
  // The error gets the text as it was written, not the normalized name.
  throw createUnsupportedTypeError(text);
}

/** The value of the first name that has one. */
export function readOptionalWorkflowEnv(name: string, aliases: string[] = []): string | undefined {
  for (const candidate of [name, ...aliases]) {
    const value = getEnv(candidate);
    // An empty value counts as none, so the next alias gets its turn.
    if (value) return value;
  }
  return undefined;
}

export function readRequiredWorkflowEnv(name: string, aliases: string[] = []): string {
  const value = readOptionalWorkflowEnv(name, aliases);
  if (value) return value;
  // The message gives just the main name; the aliases travel in the metadata. No value is put into
  // the error.
  throw new WorkflowError({
    type: "input_validation",
    message: `Missing required environment variable: ${name}.`,
    metadata: { env: name, aliases },
  });
}
