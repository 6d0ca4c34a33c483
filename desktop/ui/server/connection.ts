import { getCurrentLocale, i18n } from "@orvanta/shared/i18n";
import { sendFile } from "./send-file.ts";
import {
  createFailedResponse,
  formatHttpError,
  readApiResponse,
  type ApiResponse,
} from "./api-response.ts";

/** The window waits for it when it opens. */
const HEALTH_MS = 8000;

export interface RequestOptions {
  /** GET unless told otherwise. */
  method?: string;
  /** A text is sent as JSON, a file under its own type. */
  body?: string | Blob;
  headers?: Record<string, string>;
  signal?: AbortSignal;
  /** Sends no key. */
  skipAuth?: boolean;
}

/** A server and the key for it. A request keeps those with which it was started. */
export class ServerConnection {
  baseUrl = "";
  token = "";
  /** Told of a request that nobody has answered. */
  onUnanswered?: () => void;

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

  /** For answers that are read as they come. Fails when there is none. */
  send(path: string, options: RequestOptions = {}): Promise<Response> {
    const { method, body, headers, signal, skipAuth } = options;
    const send = body instanceof File ? sendFile : fetch;
    return send(this.baseUrl + path, {
      method,
      body,
      signal,
      // What an account may see neither ages nor lies on the disk.
      cache: "no-store",
      headers: {
        ...this.createAuthHeaders({ skipAuth }),
        ...(typeof body === "string" && { "Content-Type": "application/json" }),
        ...headers,
      },
    });
  }

  /** One exchange. It never fails: whatever goes wrong is an answer, too. */
  async request<Data>(path: string, options: RequestOptions = {}): Promise<ApiResponse<Data>> {
    try {
      const response = await this.send(path, options);
      return readApiResponse(response, await response.text()) as ApiResponse<Data>;
    } catch (error) {
      const failure = createFailedResponse(error);
      if (failure.errCode === -1) this.onUnanswered?.();
      return failure;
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
    const response = await fetch(this.createWorkflowFileUrl(fileId, { download }), {
      signal,
      cache: "no-store",
      headers: this.createAuthHeaders(),
    });
    if (!response.ok) throw new Error(formatHttpError(response, i18n.t("workflowFileReadFailed")));
    return response.blob();
  }

  /** Whether the server answers as a healthy one. A machine that is not there may never refuse. */
  async health(): Promise<boolean> {
    const signal = AbortSignal.timeout(HEALTH_MS);
    const { errCode } = await this.request("/health", { skipAuth: true, signal });
    return errCode === 0;
  }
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
