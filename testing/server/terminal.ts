/** The shell that the server has for each of its projects, over a WebSocket. */
import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";
import type { IPty } from "@lydell/node-pty";
import { tryParseJson } from "@orvanta/shared/json";
import { createWebSocketStream, WebSocketServer, type WebSocket } from "ws";
import { readKey } from "./accounts.ts";
import { resolveTarget } from "./projects/store.ts";
import type { ServerState } from "./state.ts";

/**
 * What the page sends, as JSON texts. `init` has to come first, as it opens the shell that the
 * others act on.
 */
type PageMessage =
  | { type: "init"; workflowName: string; cols: number; rows: number }
  | { type: "input"; data: string }
  | { type: "resize"; cols: number; rows: number }
  | { type: "close" };

/**
 * Has no port of its own; it only completes the upgrades that `answerTerminal` hands to it.
 */
const webSockets = new WebSocketServer({ noServer: true });

export function answerTerminal(
  request: IncomingMessage,
  socket: Duplex,
  head: Buffer,
  state: ServerState,
): void {
  // Destroying the socket also ends the loop in `serveShell`, which then kills the shell.
  state.closing.addEventListener("abort", () => socket.destroy());
  const { pathname, searchParams } = new URL(request.url!, "http://server");
  // A socket can't send headers, so the key stands in the address.
  const headers = { authorization: `Bearer ${searchParams.get("token")}` };
  const isAllowed = readKey(state, new Request("http://server", { headers }));
  // Refused before the upgrade, so the answer is still plain HTTP, written by hand onto the raw
  // socket.
  if (pathname !== "/api/terminal" || !isAllowed) {
    socket.end("HTTP/1.1 401 Unauthorized\r\n\r\n");
    return;
  }
  webSockets.handleUpgrade(request, socket, head, (page) => void serveShell(page, state));
}

async function serveShell(page: WebSocket, state: ServerState): Promise<void> {
  // Without decoding, each text that is written stays a message of its own, and a text.
  const messages = createWebSocketStream(page, { readableObjectMode: true, decodeStrings: false });
  messages.on("error", () => {
    // The shell speaks on for a moment after the page has gone.
  });
  let shell: IPty | undefined;
  try {
    // Leaving the loop would normally destroy the stream and cut the connection; with
    // `destroyOnReturn: false`, `page.close()` below can still close it in an orderly way.
    for await (const text of messages.iterator({ destroyOnReturn: false })) {
      const message = tryParseJson(text) as PageMessage;
      // Messages that arrive while the shell opens wait for their turn. Input or a resize without
      // a shell is dropped by the `?.` below.
      if (message.type === "init") shell = await openShell(message, messages, state);
      else if (message.type === "input") shell?.write(message.data);
      else if (message.type === "resize") shell?.resize(message.cols, message.rows);
      else break;
    }
  } catch {
    // The page has gone.
  }
  // Reached after "close", after the page has gone and after an error alike, so the shell doesn't
  // outlive its page.
  shell?.kill();
  page.close();
}

/**
 * Starts a shell in the folder of the project's latest version. A failure, such as a project
 * without versions, is sent to the page as an "error" message and gives undefined, so the
 * connection stays open for another `init`.
 */
async function openShell(
  { workflowName, cols, rows }: Extract<PageMessage, { type: "init" }>,
  page: Duplex,
  state: ServerState,
): Promise<IPty | undefined> {
  const send = (message: object) => page.write(JSON.stringify(message));
  try {
    const { folder: cwd } = resolveTarget(state, workflowName, "latest");
    // Loaded only when a shell is wanted; if the module can't be loaded, the page is told so like
    // of any other failure.
    const { spawn } = await import("@lydell/node-pty");
    const program = process.env["ComSpec"] ?? "/bin/sh";
    const shell = spawn(program, [], { name: "xterm-256color", cols, rows, cwd });
    // Sent before the shell's output is listened to, so "ready" comes ahead of the first "data".
    send({ type: "ready", sessionId: String(shell.pid), shell: program, cwd });
    shell.onData((data) => {
      // `write` returns false once the page's buffer is full. The shell then pauses until it has
      // drained, so a fast program can't fill the memory for a slow page.
      if (send({ type: "data", data })) return;
      shell.pause();
      page.once("drain", () => shell.resume());
    });
    shell.onExit(({ exitCode, signal }) => send({ type: "exit", exitCode, signal }));
    return shell;
  } catch (error) {
    send({ type: "error", errMessage: (error as Error).message });
    return undefined;
  }
}
