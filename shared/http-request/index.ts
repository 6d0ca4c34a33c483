/**
 * HTTP requests that wait as long as the answer takes. A model may think for ten minutes before its
 * first word, where the platform's `fetch` gives up after five; and this loads in a tenth of the time.
 */
import type { IncomingMessage } from "node:http";
import { pipeline, type Readable } from "node:stream";
import type { HttpReply, HttpRequestOptions } from "./types.ts";

export type * from "./types.ts";

type SendOptions = Omit<HttpRequestOptions, "body"> & {
  /** A function opens the stream of what is too large for memory; a redirect asks for it again. */
  body?: string | Uint8Array | (() => Readable);
};

const REDIRECT_STATUSES = [301, 302, 303, 307, 308];
const MAX_REDIRECTS = 5;
/** Lets the system notice a peer that has gone, as no time limit does. */
const CONNECTION_PROBE_MS = 30_000;

/**
 * Requests carry keys, so a redirect is followed only within the origin that the caller named, and
 * only where the request stays the same.
 */
export async function sendHttpRequest(url: string, options: SendOptions = {}): Promise<HttpReply> {
  let target = new URL(url);
  for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects += 1) {
    const incoming = await exchange(target, options);
    const next = readRedirect(incoming, target, options.method);
    if (!next) return createReply(incoming);
    incoming.resume();
    target = next;
  }
  throw new Error(`${target.origin} redirects more than ${MAX_REDIRECTS} times.`);
}

/** What a user is told about a request that failed on its way, or a reply that broke off. */
export function readRequestFailure(failure: unknown): string {
  // A host with several addresses fails once for each.
  if (failure instanceof AggregateError) return failure.errors.map(readRequestFailure).join("; ");
  if (!(failure instanceof Error)) return String(failure);
  const isReset = (failure as NodeJS.ErrnoException).code === "ECONNRESET";
  return isReset ? "The connection was closed before the answer was complete." : failure.message;
}

async function exchange(url: URL, options: SendOptions): Promise<IncomingMessage> {
  const { method = "GET", body, signal } = options;
  // Some servers, and what stands before them, refuse whoever doesn't say what it is.
  const headers = { "user-agent": "Orvanta", ...options.headers };
  const { request } = await import(url.protocol === "https:" ? "node:https" : "node:http");
  return new Promise((resolve, reject) => {
    let isAnswered = false;
    const outgoing = request(url, { method, headers, signal }, (incoming: IncomingMessage) => {
      isAnswered = true;
      // After a complete answer nobody waits for the rest of the request, such as a refused upload.
      incoming.once("end", () => outgoing.writableFinished || outgoing.destroy());
      resolve(incoming);
    });
    outgoing.setSocketKeepAlive(true, CONNECTION_PROBE_MS);
    outgoing.on("error", (error: NodeJS.ErrnoException) => {
      // A server may close a connection that has been idle just when the next request takes it.
      const wasIdle = outgoing.reusedSocket && error.code === "ECONNRESET" && !isAnswered;
      if (wasIdle && method === "GET") resolve(exchange(url, options));
      else reject(error);
    });
    if (typeof body === "function")
      pipeline(body(), outgoing, (error?: Error | null) => error && reject(error));
    else outgoing.end(body);
  });
}

function readRedirect(incoming: IncomingMessage, url: URL, method = "GET"): URL | undefined {
  const { statusCode = 0, headers } = incoming;
  if (!headers.location || !REDIRECT_STATUSES.includes(statusCode)) return undefined;
  const target = new URL(headers.location, url);
  if (target.origin !== url.origin) {
    incoming.destroy();
    throw new Error(
      `${url.origin} redirects to ${target.origin}, where the key is not sent. If that is the right address, configure it.`,
    );
  }
  const staysTheSame = method === "GET" || statusCode >= 307;
  return staysTheSame ? target : undefined;
}

async function createReply(incoming: IncomingMessage): Promise<HttpReply> {
  const body = await decodeBody(incoming);
  // Whoever reads the body meets its failure; a body that nobody reads must not end the process.
  body.on("error", () => {});
  return {
    status: incoming.statusCode!,
    statusText: incoming.statusMessage!,
    headers: new Map(Object.entries(incoming.headers).map(([name, value]) => [name, `${value}`])),
    body,
    text: async () => Buffer.concat(await body.toArray()).toString(),
  };
}

async function decodeBody(incoming: IncomingMessage): Promise<Readable> {
  const encoding = incoming.headers["content-encoding"]?.trim().toLowerCase();
  if (!encoding || encoding === "identity") return incoming;
  const zlib = await import("node:zlib");
  const decoders = {
    gzip: () => zlib.createGunzip({ flush: zlib.constants.Z_SYNC_FLUSH }),
    deflate: () => zlib.createInflate({ flush: zlib.constants.Z_SYNC_FLUSH }),
    br: () => zlib.createBrotliDecompress({ flush: zlib.constants.BROTLI_OPERATION_FLUSH }),
    zstd: () => zlib.createZstdDecompress(),
  };
  const createDecoder = decoders[encoding as keyof typeof decoders];
  if (!createDecoder) return incoming;
  // A failure of the connection goes on to the decoded stream, where its reader meets it.
  return pipeline(incoming, createDecoder(), () => {});
}
