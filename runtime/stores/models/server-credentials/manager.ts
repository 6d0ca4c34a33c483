/*
 * Fetches the account's credentials from the server, keeps the last valid catalog in memory and
 * lends its tokens to outgoing requests. Listing starts or joins a refresh and wraps each
 * credential in a handle; the handle's fetch later comes back here for a token by credential id. A
 * token close to its expiry makes that request refresh the catalog first. Concurrent refreshes
 * share one promise, and a failed one leaves the old catalog in place.
 */
import {
  readRequestFailure,
  sendHttpRequest,
  type HttpReply,
  type HttpRequestOperation,
} from "@orvanta/shared/http-request";
import { isRecord, tryParseJson } from "@orvanta/shared/json";
import { WorkflowError } from "../../../base/errors/index.ts";
import { isServerAnswer, type ServerAnswer } from "../../orvanta-server/index.ts";
import { hideKeyInRefusal } from "../hidden-keys.ts";
import { validateCatalog } from "./catalog.ts";
import { joinServerUrl } from "./connection.ts";
import { createCredentialHandle } from "./credential-handle.ts";
import { createCredentialError } from "./errors.ts";
import type {
  ServerLLMConnection,
  ServerLLMCredential,
  ServerLLMCredentialCatalog,
  ServerLLMCredentialHandle,
} from "./types.ts";

/** A token is used only while it has more than this left: the request must still reach the vendor. */
const CREDENTIAL_REFRESH_WINDOW_MS = 60_000;

/**
 * Holds the tokens with which the server's relay is used. They are added to requests on their way out,
 * so neither the workflow program nor anybody behind a bridge gets to see one.
 */
export class ServerLLMCredentialManager {
  readonly connection: ServerLLMConnection;
  readonly #fetch: HttpRequestOperation;
  readonly #now: () => number;
  /**
   * Replaced as a whole, and only by a catalog that has passed validation.
   */
  #catalog?: ServerLLMCredentialCatalog;
  #refreshing?: Promise<ServerLLMCredentialCatalog>;

  constructor(
    connection: ServerLLMConnection,
    {
      fetchImpl = sendHttpRequest,
      now = Date.now,
    }: { fetchImpl?: HttpRequestOperation; now?: () => number } = {},
  ) {
    this.connection = connection;
    this.#fetch = fetchImpl;
    this.#now = now;
  }

  /** One handle for each configuration that the account can use now. */
  async list(signal?: AbortSignal): Promise<ServerLLMCredentialHandle[]> {
    // A catalog already held is not enough here: the list reflects what the server grants at this
    // moment.
    const { credentials, warnings = [] } = await this.refresh(signal);
    if (credentials.length === 0) {
      throw createCredentialError(
        "input_validation",
        "This account has no available server AI credentials. Start a subscription or enable a balance-billed configuration first.",
        "serverAiCredentialsUnavailable",
        { metadata: { warnings: warnings.map(({ code }) => code) } },
      );
    }
    return credentials.map((credential) => createCredentialHandle(this, credential));
  }

  /** Sends requests to the relay, with the credential in place of whatever key they carry. */
  createCredentialFetch({
    id,
    providerType,
  }: Pick<ServerLLMCredential, "id" | "providerType">): HttpRequestOperation {
    return async (url, options = {}) => {
      // Read for each request and by id, so a token renewed in the meantime is picked up.
      const token = await this.readCredentialToken(id, options.signal);
      // Both headers go, in whatever case they are written, so that a placeholder key does not
      // travel beside the real token.
      const headers = Object.entries(options.headers ?? {}).filter(
        ([name]) => !["authorization", "x-api-key"].includes(name.toLowerCase()),
      );
      headers.push(
        providerType === "anthropic" ? ["x-api-key", token] : ["authorization", `Bearer ${token}`],
      );
      const reply = await this.#fetch(url, { ...options, headers: Object.fromEntries(headers) });
      return hideKeyInRefusal(reply, token);
    };
  }

  async readCredentialToken(credentialId: string, signal?: AbortSignal): Promise<string> {
    const cached = this.#findCredential(credentialId);
    // With 90 seconds left the held token is used as it is. With 45 a refresh is tried, and should
    // it fail, the held token still serves. With none left, the refresh's failure is thrown.
    if (cached && this.#readTimeLeft(cached) > CREDENTIAL_REFRESH_WINDOW_MS) {
      return cached.credentialToken;
    }
    try {
      await this.refresh(signal);
    } catch (failure) {
      if (cached && this.#readTimeLeft(cached) > 0) return cached.credentialToken;
      throw failure;
    }
    // Looked up again, because the refresh has put a new catalog in place, in which the credential
    // may no longer be listed.
    const fresh = this.#findCredential(credentialId);
    if (!fresh) {
      throw createCredentialError(
        "provider_call",
        "The selected server AI credential is no longer valid. Select a Provider again.",
        "serverAiCredentialInvalid",
        { metadata: { credentialId } },
      );
    }
    // Any time left is enough here: a token granted for less than the refresh window would
    // otherwise be refused although it is still valid.
    if (this.#readTimeLeft(fresh) <= 0) {
      throw createCredentialError(
        "provider_call",
        "The server AI credential expired and could not be refreshed.",
        "serverAiCredentialExpired",
        { metadata: { credentialId } },
      );
    }
    return fresh.credentialToken;
  }

  /** Everybody who needs a new catalog at the same time waits for the same request. */
  refresh(signal?: AbortSignal): Promise<ServerLLMCredentialCatalog> {
    // Cleared after success and failure alike, so that the next call sends a new request and is
    // not handed an old result.
    this.#refreshing ??= this.#fetchCatalog(signal).finally(() => {
      this.#refreshing = undefined;
    });
    return this.#refreshing;
  }

  async #fetchCatalog(signal?: AbortSignal): Promise<ServerLLMCredentialCatalog> {
    const { serverUrl, token } = this.connection;
    let reply: HttpReply;
    let response: ApiResponse;
    // Covers only sending and reading. What the server answers is judged below, so a refusal is
    // not reported as a failed connection.
    try {
      reply = await this.#fetch(joinServerUrl(serverUrl, "/api/auth/sub2api/llm-credentials"), {
        headers: { accept: "application/json", authorization: `Bearer ${token}` },
        signal,
      });
      response = await readApiResponse(hideKeyInRefusal(reply, token));
    } catch (failure) {
      // An aborted call throws the signal's own reason and not a connection error.
      signal?.throwIfAborted();
      throw createCredentialError(
        "provider_call",
        `Could not connect to Orvanta Server to load AI credentials: ${serverUrl}`,
        "serverAiCredentialsConnectionFailed",
        { values: { url: serverUrl }, metadata: { cause: readRequestFailure(failure) } },
      );
    }
    const isSuccess = reply.status >= 200 && reply.status < 300 && response.errCode === 0;
    if (!isSuccess || !response.data) throw createRequestError(reply.status, response);
    this.#catalog = validateCatalog(response.data);
    return this.#catalog;
  }

  #findCredential(id: string): ServerLLMCredential | undefined {
    return this.#catalog?.credentials.find((credential) => credential.id === id);
  }

  #readTimeLeft({ expiresAt }: ServerLLMCredential): number {
    return Date.parse(expiresAt) - this.#now();
  }
}

interface ApiResponse extends ServerAnswer {
  /** The server's own descriptor of the message. */
  orvantaI18n?: unknown;
}

/**
 * A body in another form becomes an answer whose errCode is the HTTP status. Even with status 200
 * the code is then 200 and not 0, so the catalog request counts as failed.
 */
export async function readApiResponse(reply: HttpReply): Promise<ApiResponse> {
  const body = tryParseJson(await reply.text());
  if (isServerAnswer(body)) return body;
  const { status } = reply;
  return {
    errCode: status,
    errMessage: `Orvanta Server returned an invalid response (HTTP ${status}).`,
    orvantaI18n: { namespace: "common", key: "orvantaServerInvalidResponse", values: { status } },
  };
}

function createRequestError(status: number, response: ApiResponse): WorkflowError {
  const { errCode, errMessage, orvantaI18n } = response;
  // The server's descriptor, when it is a record, replaces the default one in
  // createCredentialError, which spreads this metadata last.
  const metadata = { status, errCode, ...(isRecord(orvantaI18n) && { orvantaI18n }) };
  if (errMessage) {
    return new WorkflowError({ type: "provider_call", message: errMessage, metadata });
  }
  return createCredentialError(
    "provider_call",
    `The Orvanta Server AI credential request failed (HTTP ${status}).`,
    "serverAiCredentialsRequestFailed",
    { values: { status }, metadata },
  );
}
