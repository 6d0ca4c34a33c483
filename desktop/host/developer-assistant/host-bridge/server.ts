/*
 * Serves the bridge over HTTP on the loopback address for as long as its handle stays open. A
 * request passes the checks on path, token and number of pending calls, then its body is read
 * within a limit, parsed and carried out on the board. Results and failures alike become a status
 * with a JSON body, failures by way of the conversion that hides unexpected error texts. The
 * handle carries the address and token that a caller needs, and the function that ends it all.
 */
import { randomBytes } from "node:crypto";
import { once } from "node:events";
import { createServer, type IncomingMessage } from "node:http";
import { carryOutHostBridgeCall } from "./calls.ts";
import {
  createSafeHostBridgeError,
  DeveloperAssistantHostBridgeError,
  validationError,
} from "./errors.ts";
import type { BoardConfigurations } from "./types.ts";

const LOOPBACK_HOST = "127.0.0.1";
const MAX_REQUEST_BODY_BYTES = 256 * 1024;
const MAX_CONCURRENT_REQUESTS = 4;

export interface DeveloperAssistantHostBridgeHandle {
  /** Tells the run where the bridge is and how to be let in. */
  environment: Record<string, string>;
  /** Ends requests that go on, too. */
  close(): Promise<void>;
}

/** Listens for one run, on an address and with a token that no other run gets. */
export async function startDeveloperAssistantHostBridge(
  board: BoardConfigurations,
): Promise<DeveloperAssistantHostBridgeHandle> {
  const token = randomBytes(32).toString("hex");
  const endpoint = `/host/${randomBytes(24).toString("hex")}`;
  const answer = createRequestHandler(endpoint, token, board);
  const server = createServer(async (request, response) => {
    // Both outcomes are turned into a reply here, so a failed call still gets its answer instead
    // of leaving the caller waiting.
    const { status, ...result } = await answer(request).then(
      (value) => ({ status: 200, ok: true, value }),
      (error: unknown) => {
        const { status, code, message } = createSafeHostBridgeError(error);
        return { status, ok: false, error: { code, message } };
      },
    );
    response.writeHead(status, { "Content-Type": "application/json; charset=utf-8" });
    response.end(JSON.stringify(result));
  });
  let closed: Promise<void> | undefined;
  // The first call starts the closing and later ones get the same promise. `server.close` alone
  // would wait for requests under way, so their connections are cut as well.
  const close = () =>
    (closed ??= new Promise((resolve) => {
      server.close(() => resolve());
      server.closeAllConnections();
    }));

  // Port 0 lets the system pick a free port, which is known only once the server listens; the
  // address is therefore read after that event.
  server.listen({ host: LOOPBACK_HOST, port: 0, exclusive: true });
  await once(server, "listening");
  const address = server.address();
  if (address === null || typeof address === "string") {
    await close();
    throw new Error("无法创建小助手宿主配置桥。");
  }
  return {
    environment: {
      WORKFLOW_DEVELOPER_ASSISTANT_HOST_BRIDGE_URL: `http://${LOOPBACK_HOST}:${address.port}${endpoint}`,
      WORKFLOW_DEVELOPER_ASSISTANT_HOST_BRIDGE_TOKEN: token,
    },
    close,
  };
}

function createRequestHandler(endpoint: string, token: string, board: BoardConfigurations) {
  let pendingCount = 0;

  /** The first check that fails decides. */
  const findRefusal = ({ method, url, headers }: IncomingMessage) => {
    if (method !== "POST" || url?.split("?", 1)[0] !== endpoint) {
      return new DeveloperAssistantHostBridgeError(404, "HOST_BRIDGE_NOT_FOUND", "Not found.");
    }
    if (headers.authorization !== `Bearer ${token}`) {
      return new DeveloperAssistantHostBridgeError(
        401,
        "HOST_BRIDGE_UNAUTHORIZED",
        "Unauthorized.",
      );
    }
    // Nothing is awaited between this check and the increment, so two requests cannot both take
    // the last place.
    if (pendingCount >= MAX_CONCURRENT_REQUESTS) {
      return new DeveloperAssistantHostBridgeError(
        429,
        "HOST_BRIDGE_BUSY",
        "Too many host configuration requests are pending.",
      );
    }
    return undefined;
  };

  return async (request: IncomingMessage) => {
    const refusal = findRefusal(request);
    if (refusal) {
      // A limit of 0 reads the refused body to its end but keeps none of it.
      await readBody(request, 0);
      throw refusal;
    }
    pendingCount += 1;
    try {
      // The await matters: without it the place would be given back while the call still runs.
      // Reading the body counts as pending too.
      return await carryOutHostBridgeCall(await readCall(request), board);
    } finally {
      pendingCount -= 1;
    }
  };
}

async function readCall(request: IncomingMessage): Promise<unknown> {
  const body = await readBody(request, MAX_REQUEST_BODY_BYTES);
  // Undefined means too large. An empty body is an empty buffer, which is truthy, and fails below
  // as invalid JSON.
  if (!body) {
    throw new DeveloperAssistantHostBridgeError(
      413,
      "HOST_CONFIGURATION_REQUEST_TOO_LARGE",
      "The host configuration request is too large.",
    );
  }
  try {
    return JSON.parse(body.toString());
  } catch {
    throw validationError("The host configuration request is invalid JSON.");
  }
}

/** Reads to the end, so that the connection can go on, but keeps no more than the limit. */
async function readBody(request: IncomingMessage, limit: number): Promise<Buffer | undefined> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of request as AsyncIterable<Buffer>) {
    size += chunk.length;
    // The size keeps growing after the limit is passed, so what was kept is dropped and no later
    // chunk is added.
    if (size <= limit) chunks.push(chunk);
    else chunks.length = 0;
  }
  return size <= limit ? Buffer.concat(chunks) : undefined;
}
