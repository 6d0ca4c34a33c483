/** Speaks to the models of vendors. A run loads this with its first call, and of the protocols only one. */
import { sendHttpRequest } from "@orvanta/shared/http-request";
import type { LLMProviderType } from "../types.ts";
import { LanguageModel, type LanguageModelOptions } from "./language-model.ts";

type ModelOptions = Omit<LanguageModelOptions, "protocol">;

/**
 * The type alone decides the protocol, so callers can't pass one, and they may leave out fetch.
 */
export async function openLanguageModel(
  type: LLMProviderType,
  options: Omit<ModelOptions, "fetch"> & Partial<ModelOptions>,
): Promise<LanguageModel> {
  // Below, fetch stands after the spread options, so that an explicit undefined among them can't
  // displace this default.
  const { fetch = sendHttpRequest } = options;
  switch (type) {
    case "openai-completion": {
      const { chatCompletions } = await import("./chat-completions.ts");
      return new LanguageModel({ ...options, fetch, protocol: chatCompletions });
    }
    case "openai-responses": {
      const { responses } = await import("./responses.ts");
      const { createOpenAIResponsesCompatibilityFetch } = await import("./responses-repair.ts");
      // The wrapper goes around whichever fetch was chosen, so replies to a caller's own fetch
      // pass through it too. It has to be the one handed to the model, since LanguageModel sends
      // with the fetch in its options.
      const repairingFetch = createOpenAIResponsesCompatibilityFetch(fetch);
      return new LanguageModel({ ...options, fetch: repairingFetch, protocol: responses });
    }
    case "anthropic": {
      const { anthropicMessages } = await import("./anthropic-messages.ts");
      return new LanguageModel({ ...options, fetch, protocol: anthropicMessages });
    }
  }
}
