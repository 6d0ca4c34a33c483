import { getCurrentLocale, i18n } from "@orvanta/shared/i18n";
import {
  createFailedResponse,
  formatHttpError,
  parseApiResponseBody,
  readApiResponse,
  type ApiResponse,
} from "./api-response.ts";
import { limitWait, type Cancellable } from "./exchange.ts";
import { sendFile } from "./send-file.ts";
import { HEALTH_MS, nameConnectionFailure, ServerWatch } from "./server-watch.ts";

export interface RequestOptions {
  /** GET unless told otherwise. */
  method?: string;
  /** A text is sent as JSON, a file under its own type. */
  body?: string | Blob;
  headers?: Record<string, string>;
  signal?: AbortSignal;
  /** Sends no key. */
  skipAuth?: boolean;
  /** Told of every piece of a file that is sent. */
  onProgress?(): void;
}

/** A server and the key for it. A request keeps those with which it was started. */
export class ServerConnection {
  /** Told, at least once, of every request that nobody has answered, whoever made it. */
  static onUnanswered?: () => void;
  /** Told, at least once, of every request whose key the server has refused. */
  static onRefused?: (key: string) => void;

  baseUrl = "";
  token = "";

  configure(baseUrl: string, token: string): void {
    this.baseUrl = normalizeApiBaseUrl(baseUrl);
    this.token = token;
  }

  createAuthHeaders({ skipAuth = false }: { skipAuth?: boolean } = {}): Record<string, string> {
    const token = this.token.trim();
    return {
      "X-Workflow-Locale": getCurrentLocale(),
      ...(token && !skipAuth && { Authorization: `Bearer ${token}` }),
    };
  }

  /** For answers that are read as they come. Fails when there is none, and waits for it as long as it takes. */
  async send(path: string, options: RequestOptions = {}): Promise<Response> {
    const { method, body, headers, signal, skipAuth, onProgress } = options;
    const { token } = this;
    const exchange = {
      method,
      signal,
      // What an account may see neither ages nor lies on the disk.
      cache: "no-store",
      headers: {
        ...this.createAuthHeaders({ skipAuth }),
        ...(typeof body === "string" && { "Content-Type": "application/json" }),
        ...headers,
      },
    } as const;
    const address = this.baseUrl + path;
    try {
      const response = await (body instanceof File
        ? sendFile(address, { ...exchange, body, onProgress })
        : fetch(address, { ...exchange, body }));
      const { status } = response;
      if (status !== 401 && status < BAD_GATEWAY) return response;
      return await noteFailure(response, skipAuth ? undefined : token);
    } catch (error) {
      if (!signal?.aborted) ServerConnection.onUnanswered?.();
      throw nameConnectionFailure(error);
    }
  }

  /** One exchange. It never fails: whatever goes wrong is an answer, too. */
  async request<Data>(path: string, options: RequestOptions = {}): Promise<ApiResponse<Data>> {
    try {
      return await this.#ask(path, options, async (response, content) => {
        const answer = readApiResponse(response, await content.text());
        // A network that wants a sign-in puts its own page in the place of every answer.
        if (response.ok && answer.isUnanswered) ServerConnection.onUnanswered?.();
        return answer as ApiResponse<Data>;
      });
    } catch (error) {
      const failure = createFailedResponse(error);
      if (failure.errCode === -1) ServerConnection.onUnanswered?.();
      return failure;
    }
  }

  /** Gives up when the server has gone, and not before, until the answer is read. */
  async #ask<Answer>(
    path: string,
    options: RequestOptions,
    read: (response: Response, content: Response) => Promise<Answer>,
  ): Promise<Answer> {
    const watch = new ServerWatch(this.baseUrl);
    const signals = [watch.signal, options.signal].filter((signal) => signal !== undefined);
    try {
      const response = await this.send(path, {
        ...options,
        signal: AbortSignal.any(signals),
        onProgress: watch.noteMove,
      });
      return await read(response, watch.follow(response));
    } catch (error) {
      // Of an answer that is given up halfway, the browser says what it says of a lost server.
      throw nameConnectionFailure(options.signal?.aborted ? options.signal.reason : error);
    } finally {
      watch.end();
    }
  }

  /** Where a run's file is. `download` asks the server for something to save, not to show. */
  createWorkflowFileUrl(fileId: string, { download = false }: { download?: boolean } = {}): string {
    if (!this.baseUrl) throw new Error(i18n.t("orvantaServerUrlNotConfigured"));
    const address = `${this.baseUrl}/api/workflows/files/${encodeURIComponent(fileId)}`;
    return download ? `${address}?download=1` : address;
  }

  /** The content of a run's file. Fails where the server doesn't give it. */
  async getWorkflowFileBlob(
    fileId: string,
    { download, signal }: { download?: boolean; signal?: AbortSignal } = {},
  ): Promise<Blob> {
    const path = this.createWorkflowFileUrl(fileId, { download }).slice(this.baseUrl.length);
    return this.#ask(path, { signal }, (response, content) => {
      if (response.ok) return content.blob();
      throw new Error(formatHttpError(response, i18n.t("workflowFileReadFailed")));
    });
  }

  /** Whether the server answers as a healthy one. A machine that is not there may never refuse. */
  async health(options: Cancellable = {}): Promise<boolean> {
    const signal = limitWait(options, HEALTH_MS);
    const { errCode } = await this.request("/health", { skipAuth: true, signal });
    return errCode === 0;
  }
}

/** From here on, a gateway or proxy says that it doesn't reach the server. */
const BAD_GATEWAY = 502;

/** The same answer. Where a gateway or proxy has given it, the server isn't reached. */
async function noteFailure(response: Response, key: string | undefined): Promise<Response> {
  const { status, statusText, headers } = response;
  const body = await response.text();
  const isOwn = parseApiResponseBody(body) !== undefined;
  if (!isOwn) ServerConnection.onUnanswered?.();
  else if (status === 401 && key !== undefined) ServerConnection.onRefused?.(key);
  return new Response(body, { status, statusText, headers });
}

/** The root of a server, also from the address of one of its endpoints. */
export function normalizeApiBaseUrl(value: string): string {
  const address = value.trim();
  const url = URL.parse(address);
  if (url && (url.pathname === "/health" || url.pathname.startsWith("/api/"))) {
    url.pathname = "";
    url.search = "";
    url.hash = "";
    return url.href.replace(/\/$/, "");
  }
  return address.replace(/\/$/, "");
}
