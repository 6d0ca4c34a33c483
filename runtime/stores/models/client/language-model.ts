/*
 * Sends a request to one model over HTTP and gives its answer back whole or in chunks. Both ways
 * go through #post, which has the protocol write the body and asks again when the vendor refuses a
 * setting. A whole reply is then read by #readAnswer, while a stream runs through #readEvents into
 * the protocol's readStream. The set of refused settings is what changes between calls, so a later
 * call on the same instance starts with what earlier ones learned.
 */
import type { HttpReply, HttpRequestOperation } from "@orvanta/shared/http-request";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import type { WorkflowLLMChatResult, WorkflowLLMStreamChunk } from "../types.ts";
import {
  createConnectionError,
  ModelCallError,
  postModelCall,
  readVendorMessage,
} from "./model-call.ts";
import { STREAM_END, type JsonBody, type ModelProtocol, type ModelRequest } from "./protocol.ts";
import { findRefusedSettings, replaceRefusedSettings } from "./refused-settings.ts";
import { readServerSentEvents } from "./server-sent-events.ts";

export interface LanguageModelOptions {
  protocol: ModelProtocol;
  modelId: string;
  apiKey: string;
  /** Up to and including the version; the vendor's own address when absent. */
  baseURL?: string;
  fetch: HttpRequestOperation;
}

/** One model at one address. It remembers which settings the model refuses. */
export class LanguageModel {
  readonly #options: LanguageModelOptions;
  readonly #url: string;
  readonly #refusedSettings = new Set<string>();

  constructor(options: LanguageModelOptions) {
    const { protocol, baseURL = protocol.publicBaseURL } = options;
    this.#options = options;
    this.#url = `${baseURL.replace(/\/+$/, "")}/${protocol.endpoint}`;
  }

  async generateText(request: ModelRequest): Promise<WorkflowLLMChatResult> {
    // One signal covers the sending, the waits between retries and the reading, so a timeout
    // limits the whole call and not each attempt.
    const signal = createSignal(request);
    return this.#readAnswer(await this.#post(request, {}, signal), signal);
  }

  async *streamText(request: ModelRequest): AsyncGenerator<WorkflowLLMStreamChunk, void> {
    const { protocol } = this.#options;
    const signal = createSignal(request);
    const reply = await this.#post(request, protocol.streamSettings, signal);
    if (reply.headers.get("content-type")?.includes("application/json")) {
      // Some servers don't stream, whatever they are asked for.
      const { text, ...end } = await this.#readAnswer(reply, signal);
      if (text !== "") yield { type: "text-delta", text };
      yield { type: "finish", ...end };
      return;
    }
    let isComplete = false;
    try {
      for await (const chunk of protocol.readStream(this.#readEvents(reply))) {
        // Tells whether the latest chunk was the finish, which decides below if a failure still
        // matters.
        isComplete = chunk.type === "finish";
        yield chunk;
      }
    } catch (failure) {
      // A connection that fails after the last word has taken nothing away.
      if (!isComplete) throw createConnectionError(failure, this.#url, signal);
    }
    // A stream can also end without any failure before its finish. The caller has its first chunks
    // by then, so throwing is the way left to tell that the text is cut short.
    if (!isComplete) {
      throw new ModelCallError("The model's answer ended before it was complete.", this.#url);
    }
  }

  async #post(
    request: ModelRequest,
    settings: JsonBody,
    signal: AbortSignal | undefined,
  ): Promise<HttpReply> {
    const { protocol, modelId, apiKey, fetch } = this.#options;
    // This body keeps the settings under their first names, because findRefusedSettings looks them
    // up there. The replacing happens on a copy at each sending, and providerOptions go in after
    // it, so they override everything, even a setting that was left out.
    const body = { ...protocol.createBody(modelId, request), ...settings };
    try {
      return await postModelCall({
        url: this.#url,
        apiKey,
        headers: {
          "content-type": "application/json",
          ...protocol.createHeaders(apiKey),
          ...withLowerCaseNames(request.headers),
        },
        body: {
          ...replaceRefusedSettings(body, this.#refusedSettings),
          ...request.providerOptions,
        },
        fetch,
        maxRetries: request.maxRetries,
        signal,
      });
    } catch (failure) {
      const known = this.#refusedSettings.size;
      for (const name of findRefusedSettings(failure, body)) this.#refusedSettings.add(name);
      // Asking again needs a newly learned name, which also ends the recursion: a first refusal of
      // temperature grows the set from 0 to 1, and the same refusal once more leaves it at 1 and
      // is thrown.
      if (this.#refusedSettings.size === known) throw failure;
      return this.#post(request, settings, signal);
    }
  }

  async #readAnswer(
    reply: HttpReply,
    signal: AbortSignal | undefined,
  ): Promise<WorkflowLLMChatResult> {
    // The second handler sees only a reply that broke off while it was read, not a failure of the
    // parsing.
    const body = await reply.text().then(tryParseJson, (failure: unknown) => {
      throw createConnectionError(failure, this.#url, signal);
    });
    // An error may arrive with a status of success, so the body is checked for one before the
    // protocol reads it.
    const answer =
      isRecord(body) && !body.error ? this.#options.protocol.readAnswer(body) : undefined;
    if (answer) return answer;
    throw this.#createAnswerError(body);
  }

  async *#readEvents(reply: HttpReply): AsyncGenerator<JsonBody, void> {
    for await (const data of readServerSentEvents(reply.body)) {
      if (data === "[DONE]") {
        // The shared object itself is passed on, because chatCompletions recognises it by
        // identity.
        yield STREAM_END;
        continue;
      }
      // Data that isn't JSON throws here, and streamText turns that into a connection error unless
      // the finish has already passed.
      const event = JSON.parse(data) as JsonBody & { response?: JsonBody };
      if (event.type === "error" || event.error || event.response?.error) {
        throw this.#createAnswerError(event.response ?? event);
      }
      yield event;
    }
  }

  #createAnswerError(body: unknown): ModelCallError {
    const message = readVendorMessage(body, this.#options.apiKey);
    return new ModelCallError(
      message ?? "This is no answer of a model. Is the address right?",
      this.#url,
    );
  }
}

/**
 * Header names ignore case but object keys don't. In lower case, a caller's "Authorization"
 * replaces the protocol's "authorization" instead of standing beside it.
 */
function withLowerCaseNames(headers: Record<string, string> = {}): Record<string, string> {
  return Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value]),
  );
}

/**
 * A timeout of 0 counts as none. With both a timeout and a caller's signal, whichever comes first
 * aborts.
 */
function createSignal({ abortSignal, timeout }: ModelRequest): AbortSignal | undefined {
  if (!timeout) return abortSignal;
  const limit = AbortSignal.timeout(timeout);
  return abortSignal ? AbortSignal.any([abortSignal, limit]) : limit;
}
