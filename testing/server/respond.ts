/*
 * Takes a request of Node's server through to its answer. The route tables are compiled once, when
 * the module loads; each request is then turned into a web `Request`, matched against them in
 * order, checked for its key and membership, and handed to its endpoint unless a fault answers
 * first. Plain data and failures leave in the same JSON envelope, while a `Response` from an
 * endpoint passes as it is.
 */
import type { IncomingMessage, ServerResponse } from "node:http";
import { Readable } from "node:stream";
import { pipeline } from "node:stream/promises";
import { describeError } from "@orvanta/shared/errors";
import { readKey } from "./accounts.ts";
import { ApiFailure, type ApiResponse, type Endpoint } from "./endpoint.ts";
import { hasProject, isMember, readProject } from "./projects/store.ts";
import { ACCOUNT_ROUTES, OPEN_ROUTES } from "./routes.ts";
import type { ServerState } from "./state.ts";

interface Route {
  /** As the table names it. */
  name: string;
  method: string;
  pattern: URLPattern;
  endpoint: Endpoint;
  needsKey: boolean;
}

/**
 * The first match wins, so order counts: in the account's table, `knowledge-documents/search` must
 * stand before `knowledge-documents/:documentId`, which would otherwise take "search" for an id.
 */
const ROUTES = [...readRoutes(ACCOUNT_ROUTES, true), ...readRoutes(OPEN_ROUTES, false)];

function readRoutes(table: Record<string, Endpoint>, needsKey: boolean): Route[] {
  return Object.entries(table).map(([name, endpoint]) => {
    // "GET /health" splits into the method "GET" and the path "/health". As the pattern names only
    // a path, any host and any query match.
    const [method = "", pathname] = name.split(" ");
    return { name, method, pattern: new URLPattern({ pathname }), endpoint, needsKey };
  });
}

/** Endpoints speak in the web's `Request` and `Response`; this is where they meet Node's server. */
export async function respond(
  incoming: IncomingMessage,
  outgoing: ServerResponse,
  state: ServerState,
): Promise<void> {
  const response = await answer(incoming, state);
  outgoing.writeHead(response.status, Object.fromEntries(response.headers));
  // Sends status and headers at once, so that the client of a stream sees them before the first
  // piece of the body is there.
  outgoing.flushHeaders();
  try {
    await pipeline(response.body ?? [], outgoing);
  } catch {
    // Either the client has gone, or an answer that breaks off on purpose took the connection along.
  }
}

function createRequest(incoming: IncomingMessage): Request {
  const { method, headers, url = "/" } = incoming;
  // `Request` throws when a GET or HEAD is given a body, even an empty stream.
  const hasBody = method !== "GET" && method !== "HEAD";
  // Node gives only path and query, so the host comes from the headers. A stream as body requires
  // `duplex: "half"`.
  return new Request(new URL(url, `http://${headers.host}`), {
    method,
    headers: Object.entries(headers).map(([name, value]) => [name, String(value)]),
    body: hasBody ? Readable.toWeb(incoming) : undefined,
    duplex: "half",
  } as RequestInit);
}

async function answer(incoming: IncomingMessage, state: ServerState): Promise<Response> {
  try {
    const request = createRequest(incoming);
    const { name, endpoint, params } = findEndpoint(request, state);
    const query = new URL(request.url).searchParams;
    // Faults are asked first, under the route's name from the table; only when they give null or
    // undefined does the endpoint run.
    const data =
      (await state.faults.interfere(name)) ?? (await endpoint({ request, params, query, state }));
    return data instanceof Response
      ? data
      : createEnvelope(200, { errCode: 0, errMessage: "", data });
  } catch (failure) {
    // An `ApiFailure` brings its own status, anything else thrown becomes a 500. The status is
    // repeated as `errCode`, where 0 stands for success.
    const status = failure instanceof ApiFailure ? failure.status : 500;
    return createEnvelope(status, { errCode: status, errMessage: describeError(failure) });
  }
}

function findEndpoint(request: Request, state: ServerState) {
  for (const { name, method, pattern, endpoint, needsKey } of ROUTES) {
    const match = method === request.method && pattern.exec(request.url);
    if (!match) continue;
    const groups = Object.entries(match.pathname.groups);
    const params = Object.fromEntries(
      groups.map(([group, value = ""]) => [group, decodeURIComponent(value)]),
    );
    // Checked only once a route has matched, so an unknown address gets a 404 even without a key.
    if (needsKey) checkAccess(state, request, params["workflowId"]);
    return { name, endpoint, params };
  }
  throw new ApiFailure(404, `There is no ${request.method} ${new URL(request.url).pathname}.`);
}

/** A project is there for its owner, and for whoever has joined it. */
function checkAccess(state: ServerState, request: Request, workflowId = ""): void {
  const key = readKey(state, request);
  if (!key) throw new ApiFailure(401, "This needs the account's key.");
  // A project that doesn't exist passes here; the endpoint decides what to answer.
  if (hasProject(state, workflowId) && !isMember(readProject(state, workflowId), key.userId)) {
    throw new ApiFailure(403, "This project belongs to another account.");
  }
}

function createEnvelope(status: number, envelope: ApiResponse): Response {
  return Response.json(envelope, { status });
}
