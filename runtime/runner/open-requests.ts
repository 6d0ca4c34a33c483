/**
 * What a project's code has begun with others and not waited for: requests by `fetch` or `node:http` that nobody has
 * answered yet, and connections over which something goes, such as a download or a mail.
 */
import { subscribe } from "node:diagnostics_channel";
import type { ClientRequest } from "node:http";
import type { Socket } from "node:net";

/** The answer to one request may lead to the next. */
const NEXT_REQUEST_MS = 500;

/** A server may think for so long before it goes on. Whoever merely left a connection open doesn't use it at all. */
const SILENCE_MS = 3000;

const ANSWER_MS = 10_000;

const ALL_ANSWERS_MS = 30_000;

/** What `fetch` tells of a request. */
interface FetchRequest {
  method: string;
  origin: string | URL;
  upgrade: string | null;
}

/** How many bytes had gone over each connection at the last look; -1 before the first one. */
const connections = new Map<Socket, number>();

/** With the address of the server. */
const openRequests = new Map<unknown, string>();

let answeredAt = -Infinity;

/** When something was last seen to go over a connection. */
let usedAt = -Infinity;

export function watchRequests(): void {
  subscribe("net.client.socket", (message) => {
    const { socket } = message as { socket: Socket };
    connections.set(socket, -1);
    socket.once("close", () => connections.delete(socket));
  });
  // A web socket may say something for ever, whether or not anybody still listens.
  subscribe("undici:client:sendHeaders", (message) => {
    const { request, socket } = message as { request: FetchRequest; socket: Socket };
    if (request.upgrade) connections.delete(socket);
  });
  subscribe("undici:request:create", (message) => {
    const { request } = message as { request: FetchRequest };
    const { method, origin, upgrade } = request;
    if (!upgrade && method !== "CONNECT") openRequests.set(request, String(origin));
  });
  subscribe("http.client.request.created", (message) => {
    const { request } = message as { request: ClientRequest };
    const { method, protocol } = request;
    if (request.hasHeader("upgrade")) {
      request.once("socket", (socket) => connections.delete(socket));
      return;
    }
    // Whoever asks for a way to another server has a connection from then on, and no answer.
    if (method === "CONNECT") return;
    openRequests.set(request, `${protocol}//${request.getHeader("host")}`);
  });
  for (const answer of ["undici:request:headers", "http.client.response.finish"]) {
    subscribe(answer, (message) => {
      if (forget(message)) answeredAt = performance.now();
    });
  }
  for (const failure of ["undici:request:error", "http.client.request.error"]) {
    subscribe(failure, forget);
  }
}

function forget(message: unknown): boolean {
  return openRequests.delete((message as { request: unknown }).request);
}

/** Belongs to the end of the run: what has gone over its connections until then was waited for. */
export function noteUsedConnections(): void {
  for (const socket of connections.keys()) {
    // Over one that is new, the first word is still due.
    connections.set(socket, countBytes(socket) || -1);
  }
}

/** Whether a process that has waited for answers since then can still expect some. To be asked again and again. */
export function areAnswersDue(since: number): boolean {
  const now = performance.now();
  const isConnected = areConnectionsUsed(now);
  const isGoingOn = isConnected || openRequests.size > 0 || now - answeredAt < NEXT_REQUEST_MS;
  const lastAt = Math.max(since, answeredAt, usedAt);
  return isGoingOn && now - since < ALL_ANSWERS_MS && now - lastAt < ANSWER_MS;
}

/** Whether anything goes over them, or is about to. */
function areConnectionsUsed(now: number): boolean {
  let isConnecting = false;
  for (const [socket, before] of connections) {
    const bytes = countBytes(socket);
    if (bytes !== before) usedAt = now;
    connections.set(socket, bytes);
    isConnecting ||= socket.connecting;
  }
  return isConnecting || now - usedAt < SILENCE_MS;
}

function countBytes({ bytesRead, bytesWritten }: Socket): number {
  return bytesRead + bytesWritten;
}

/** How many have no answer, and of which servers. */
export function listOpenRequests() {
  return { count: openRequests.size, servers: [...new Set(openRequests.values())] };
}
