/**
 * Stands in for the Orvanta Server and for the vendors of models, in tests and for trying things out.
 * What it answers where is in `routes.ts`.
 */
import { randomUUID } from "node:crypto";
import { once } from "node:events";
import { rm } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import os from "node:os";
import path from "node:path";
import { Faults } from "./faults.ts";
import { answerAsStandIn } from "./models/stand-in.ts";
import { endWithServer } from "./projects/server-steps.ts";
import { respond } from "./respond.ts";
import type { ServerState } from "./state.ts";
import { answerTerminal } from "./terminal.ts";

export type { Fault } from "./faults.ts";
export type { ModelAnswer, ModelQuestion } from "./models/answer.ts";
export { publishProject } from "./publish-project.ts";

export interface ServerOptions extends Partial<
  Pick<
    ServerState,
    "apiKey" | "password" | "keyLifetimeMs" | "credentialLifetimeMs" | "answerModel" | "beforeStep"
  >
> {
  /** Default: any free one. */
  port?: number;
  /** Default: a temporary folder, which goes with the server. */
  dataDir?: string;
}

export interface StandInServer extends AsyncDisposable {
  url: string;
  apiKey: string;
  /** What connects a run to this server. */
  env: { ORVANTA_SERVER_URL: string; ORVANTA_SERVER_ADMIN_KEY: string };
  /** What single endpoints do in place of their work. */
  faults: Faults;
  /** For the addresses that the pages of boards get from now on. */
  setPreviewLifetime(lifetimeMs: number): void;
  /** Ends every exchange that goes on, as a lost network does. */
  dropConnections(): void;
  close(): Promise<void>;
}

/** Starts a server of one's own: `await using server = await startServer()`. */
export async function startServer(options: ServerOptions = {}): Promise<StandInServer> {
  const { port = 0, apiKey = randomUUID() } = options;
  const temporaryDir = path.join(os.tmpdir(), `orvanta-server-${randomUUID()}`);
  const closing = new AbortController();
  const state: ServerState = {
    apiKey,
    password: options.password ?? "stand-in",
    keyLifetimeMs: options.keyLifetimeMs ?? 90 * 24 * 60 * 60_000,
    revokedKeys: new Set(),
    profiles: new Map(),
    providerOrders: new Map(),
    images: new Map(),
    runs: new Map(),
    runProcesses: new Map(),
    dataDir: options.dataDir ?? temporaryDir,
    credentialLifetimeMs: options.credentialLifetimeMs ?? 10 * 60_000,
    credentialTokens: new Map(),
    previewLifetimeMs: 10 * 60_000,
    deviceSignIns: [],
    preparations: new Map(),
    deployments: new Map(),
    invitations: new Map(),
    faults: new Faults(),
    beforeStep: endWithServer(options.beforeStep ?? (() => {}), closing.signal),
    closing: closing.signal,
    answerModel: options.answerModel ?? answerAsStandIn,
  };

  const server = createServer((incoming, outgoing) => void respond(incoming, outgoing, state));
  // Closed after a while, an idle connection may be one that a busy machine is just about to use again.
  server.keepAliveTimeout = 0;
  server.on("upgrade", (request, socket, head) => answerTerminal(request, socket, head, state));
  server.listen(port, "127.0.0.1");
  await once(server, "listening");
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;

  const close = async () => {
    server.close();
    server.closeAllConnections();
    closing.abort();
    await Promise.all(state.preparations.values().map(({ done }) => done));
    await rm(temporaryDir, { recursive: true, force: true, maxRetries: 3 });
  };
  return {
    url,
    apiKey,
    env: { ORVANTA_SERVER_URL: url, ORVANTA_SERVER_ADMIN_KEY: apiKey },
    faults: state.faults,
    setPreviewLifetime: (lifetimeMs) => void (state.previewLifetimeMs = lifetimeMs),
    dropConnections: () => server.closeAllConnections(),
    close,
    [Symbol.asyncDispose]: close,
  };
}
