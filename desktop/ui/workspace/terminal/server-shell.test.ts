/*
 * Runs openServerShell over real sockets, first against a started server with a published project,
 * then against a bare HTTP server that refuses every upgrade. A class built on WebSocket stands in
 * for WebSocketStream. The apiClient is shared, so each test that opens shells configures it
 * first. Listener calls become lines in a list, which hear polls. The parser of frames is checked
 * without a socket.
 */
import assert from "node:assert/strict";
import { once } from "node:events";
import { readFile } from "node:fs/promises";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import path from "node:path";
import { test, type TestContext } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { initI18n } from "@orvanta/shared/i18n";
import { publishProject, startServer } from "@orvanta/testing/server";
import { apiClient } from "../../server/index.ts";
import { openServerShell, parseRemoteTerminalMessage } from "./server-shell.ts";
import type { Shell } from "./shell.ts";

initI18n({ preference: "en" });

/** Only browsers have this kind of socket yet; here one of the older kind does its work. */
class SocketStream {
  readonly #socket: WebSocket;
  readonly opened: Promise<{ readable: ReadableStream; writable: WritableStream }>;
  readonly closed: Promise<{ reason: string }>;

  /**
   * The abort signal that openServerShell passes is not taken here, so the socket ends only
   * through close().
   */
  constructor(address: string) {
    const socket = (this.#socket = new WebSocket(address));
    // Leaving the loop over the frames, as after an exit, cancels the stream. Closing the
    // controller after that would throw.
    let isRead = true;
    const readable = new ReadableStream({
      start(controller) {
        socket.addEventListener("message", ({ data }) => controller.enqueue(data));
        socket.addEventListener("close", () => isRead && controller.close());
      },
      cancel: () => void (isRead = false),
    });
    const writable = new WritableStream({ write: (text) => socket.send(text) });
    this.opened = new Promise((resolve, reject) => {
      socket.addEventListener("open", () => resolve({ readable, writable }));
      // This message names the address on purpose or not, but connect drops it and builds its own
      // error, which the test of refusals relies on.
      socket.addEventListener("error", () => reject(new Error(`No way to ${address}`)));
    });
    // The close event has a reason of its own. Where that is empty, createRefusal asks the API
    // instead.
    this.closed = new Promise((resolve) => socket.addEventListener("close", resolve));
  }

  close(): void {
    this.#socket.close();
  }
}

// connect looks the global up only when a shell is opened, so setting it after the imports is
// early enough.
Object.assign(globalThis, { WebSocketStream: SocketStream });

/** What the shell tells, a line for each time. */
function openShell(t: TestContext, projectId: string) {
  const told: string[] = [];
  const shell: Shell = openServerShell(
    projectId,
    { columns: 90, rows: 20 },
    {
      onReady: ({ cwd }) => told.push(`ready ${path.basename(cwd)}`),
      onOutput: async (text) => void told.push(text),
      onExit: ({ exitCode }) => told.push(`exit ${exitCode}`),
      onLost: (message) => told.push(`lost ${message}`),
      onFailure: (message) => told.push(`failure ${message}`),
    },
  );
  t.after(() => shell.close());
  const hear = async (text: string) => {
    while (!told.join("\n").includes(text)) await pause(10);
  };
  return { shell, told, hear };
}

test("a project on the server has the server's shell", async (t) => {
  if (process.platform === "win32") return t.skip("what is typed here is for sh");
  const server = await startServer();
  t.after(() => server.close());
  const example = path.resolve(import.meta.dirname, "../../../../examples/hailstones");
  const readSource = (name: string) => readFile(path.join(example, name), "utf8");
  const projectId = await publishProject(server, {
    name: "Stones",
    projectType: "workflow",
    files: {
      "index.ts": await readSource("index.ts"),
      "interface.ts": await readSource("interface.ts"),
    },
  });
  apiClient.configure(server.url, server.apiKey);

  const first = openShell(t, projectId);
  await first.hear("ready");
  first.shell.write("stty size; ls\r");
  // stty prints rows before columns, so 90 columns and 20 rows read "20 90".
  await first.hear("20 90");
  await first.hear("interface.ts");
  first.shell.resize({ columns: 70, rows: 10 });
  first.shell.write("clear; stty size; exit 4\r");
  await first.hear("10 70");
  await first.hear("exit 4");

  await openShell(t, "nowhere").hear("failure ");
  const second = openShell(t, projectId);
  await second.hear("ready");
  // The shell was ready before, so the end of the connection is told as lost and not as a failure.
  await server.close();
  await second.hear("lost The remote terminal connection has been closed.");
});

test("who gets no shell reads why, and never the address with the key", async (t) => {
  // Each HTTP request takes the next answer. The success leaves only the general text about a
  // refusal, while the error's own message is shown as it is.
  const answers = [
    { errCode: 0, errMessage: "ok" },
    { errCode: 404, errMessage: "It was removed." },
  ];
  const server = createServer((_, response) => response.end(JSON.stringify(answers.shift())));
  // Node hands upgrades to this listener and not to the request handler, so they use up none of
  // the answers.
  server.on("upgrade", (_, socket) => socket.end("HTTP/1.1 403 Forbidden\r\n\r\n"));
  t.after(() => server.close());
  await once(server.listen(0, "127.0.0.1"), "listening");
  apiClient.configure(`http://127.0.0.1:${(server.address() as AddressInfo).port}`, "key");
  for (const reason of [/Remote terminals may be turned off/, /It was removed/]) {
    const { told, hear } = openShell(t, "any");
    await hear("failure Failed to connect to the remote terminal.");
    // The reason comes in the same message as the line just heard, so there is nothing more to
    // wait for.
    assert.match(told.join(), reason);
    assert.doesNotMatch(told.join(), /key/);
  }
});

test("frames that say nothing are passed over", () => {
  // In turn: no string, a number, null, an array, an object without a type, and broken JSON.
  for (const frame of [new ArrayBuffer(1), "3", "null", "[]", "{}", "{"]) {
    assert.equal(parseRemoteTerminalMessage(frame), null);
  }
  // Only the presence of a type is checked. The missing data becomes an empty string later, in
  // hear of the shell.
  assert.deepEqual(parseRemoteTerminalMessage('{"type":"data"}'), { type: "data" });
});
