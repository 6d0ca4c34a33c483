/** Requests that a project's code has sent and that nobody has answered yet, by `fetch` or `node:http`. */
import { subscribe } from "node:diagnostics_channel";
import type { ClientRequest } from "node:http";

/** The answer to one request may lead to the next. */
const NEXT_REQUEST_MS = 500;

const ANSWER_MS = 10_000;

const ALL_ANSWERS_MS = 30_000;

/** What `fetch` tells of a request. */
interface FetchRequest {
  method: string;
  origin: string | URL;
  upgrade: string | null;
}

/** With the address of the server. */
const openRequests = new Map<unknown, string>();

let answeredAt = -Infinity;

export function watchRequests(): void {
  subscribe("undici:request:create", (message) => {
    const { request } = message as { request: FetchRequest };
    const { method, origin, upgrade } = request;
    if (!upgrade && method !== "CONNECT") openRequests.set(request, String(origin));
  });
  subscribe("http.client.request.created", (message) => {
    const { request } = message as { request: ClientRequest };
    const { method, protocol } = request;
    // Whoever asks for another protocol has a connection from then on, and no answer.
    if (request.hasHeader("upgrade") || method === "CONNECT") return;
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

/** Whether a process that has waited for answers since then can still expect some. */
export function areAnswersDue(since: number): boolean {
  const now = performance.now();
  const isGoingOn = openRequests.size > 0 || now - answeredAt < NEXT_REQUEST_MS;
  return isGoingOn && now - since < ALL_ANSWERS_MS && now - Math.max(since, answeredAt) < ANSWER_MS;
}

/** How many have no answer, and of which servers. */
export function listOpenRequests() {
  return { count: openRequests.size, servers: [...new Set(openRequests.values())] };
}
