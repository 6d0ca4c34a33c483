/**
 * Lets another program use a server-issued credential without getting to know it: a small HTTP server
 * on the loopback interface hands that program's requests on, with the credential added.
 */
import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { pipeline } from "node:stream/promises";
import type { HttpRequestOperation } from "@orvanta/shared/http-request";
import type { LLMProxyBridge } from "./types.ts";

const LOOPBACK_HOST = "127.0.0.1";
const MAX_REQUEST_BODY_BYTES = 50 * 1024 * 1024;
/** Programs want a key. Who may use the bridge is decided by its path, which can't be guessed. */
const PLACEHOLDER_API_KEY = "inline-relay-dummy-auth";

const CONNECTION_HEADERS = [
  "connection",
  "content-length",
  "keep-alive",
  "proxy-authenticate",
  "te",
  "trailer",
  "transfer-encoding",
  "upgrade",
];
const STRIPPED_REQUEST_HEADERS = new Set([
  ...CONNECTION_HEADERS,
  "authorization",
  "cookie",
  "host",
  "proxy-authorization",
  "x-api-key",
]);
/** The body arrives here decoded. */
const STRIPPED_RESPONSE_HEADERS = new Set([
  ...CONNECTION_HEADERS,
  "content-encoding",
  "proxy-authorization",
  "set-cookie",
]);

export interface LLMProxyBridgeOptions {
  /** Where every request goes. */
  targetUrl: string;
  /** Adds the credential, and answers with a decoded body. */
  fetchImpl: HttpRequestOperation;
  /** Anything but "anthropic" means the Responses API. */
  protocol?: string;
  signal?: AbortSignal;
}

export function startOpenAIProxyBridge(options: LLMProxyBridgeOptions): Promise<LLMProxyBridge> {
  return startLLMProxyBridge({ ...options, protocol: "openai-responses" });
}

/** The bridge stands until it is closed or the signal fires. */
export async function startLLMProxyBridge(options: LLMProxyBridgeOptions): Promise<LLMProxyBridge> {
  const { signal, protocol } = options;
  signal?.throwIfAborted();
  const basePath = `/${randomBytes(24).toString("hex")}/v1`;
  const endpointPath = `${basePath}/${protocol === "anthropic" ? "messages" : "responses"}`;
  const forwarding = new Set<AbortController>();

  const server = createServer((request, response) => {
    const path = request.url?.split("?")[0];
    if (request.method === "POST" && path === endpointPath) {
      void forward(request, response, options, forwarding);
    } else {
      refuse(request, response, 404, "Not found.");
    }
  });
  server.listen({ host: LOOPBACK_HOST, port: 0, exclusive: true });
  await once(server, "listening");
  // A bridge that was forgotten must not keep the run's process from ending.
  server.unref();

  let closed: Promise<void> | undefined;
  const close = () => (closed ??= closeBridge());
  const closeBridge = async () => {
    signal?.removeEventListener("abort", close);
    for (const controller of forwarding) controller.abort();
    const stopped = once(server, "close");
    server.close();
    server.closeAllConnections();
    await stopped;
  };
  signal?.addEventListener("abort", close, { once: true });
  if (signal?.aborted) {
    await close();
    throw signal.reason;
  }
  const { port } = server.address() as AddressInfo;
  const baseUrl = `http://${LOOPBACK_HOST}:${port}${basePath}`;
  return Object.freeze({ baseUrl, apiKey: PLACEHOLDER_API_KEY, close });
}

async function forward(
  request: IncomingMessage,
  response: ServerResponse,
  { targetUrl, fetchImpl }: LLMProxyBridgeOptions,
  forwarding: Set<AbortController>,
): Promise<void> {
  const controller = new AbortController();
  const { signal } = controller;
  forwarding.add(controller);
  // Comes also after a whole answer, when nothing is left to cancel.
  response.once("close", () => controller.abort());
  try {
    const body = await readBody(request);
    if (!body) {
      refuse(request, response, 413, "Request body exceeds the 50 MiB limit.");
      return;
    }
    const headers = stripHeaders(Object.entries(request.headers), STRIPPED_REQUEST_HEADERS);
    const reply = await fetchImpl(targetUrl, { method: "POST", headers, body, signal });
    const { status, statusText } = reply;
    response.writeHead(status, statusText, stripHeaders(reply.headers, STRIPPED_RESPONSE_HEADERS));
    // The first word of an answer may be minutes away.
    response.flushHeaders();
    await pipeline(reply.body ?? [], response);
  } catch (failure) {
    if (signal.aborted || response.destroyed) return;
    if (response.headersSent) response.destroy(failure as Error);
    // What went wrong with the credential is nothing for the program behind the bridge.
    else refuse(request, response, 502, "Orvanta Server AI 代理请求失败。");
  } finally {
    forwarding.delete(controller);
  }
}

/** The whole body, or nothing when it is larger than allowed. */
async function readBody(request: IncomingMessage): Promise<Buffer<ArrayBuffer> | undefined> {
  if (Number(request.headers["content-length"]) > MAX_REQUEST_BODY_BYTES) return undefined;
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request.iterator({ destroyOnReturn: false })) {
    size += chunk.length;
    if (size > MAX_REQUEST_BODY_BYTES) return undefined;
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

function stripHeaders(
  headers: Iterable<[name: string, value: string | string[] | undefined]>,
  stripped: Set<string>,
): Record<string, string> {
  const kept: Record<string, string> = {};
  for (const [name, value] of headers) {
    if (value !== undefined && !stripped.has(name.toLowerCase())) kept[name] = String(value);
  }
  return kept;
}

function refuse(
  request: IncomingMessage,
  response: ServerResponse,
  status: number,
  message: string,
): void {
  request.resume();
  response.writeHead(status, { "content-type": "application/json; charset=utf-8" });
  response.end(JSON.stringify({ error: { message } }));
}
