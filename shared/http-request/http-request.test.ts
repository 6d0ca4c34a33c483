/*
 * Runs sendHttpRequest against a real server on this machine, whose answers redirect, break off,
 * never end or come packed. The path of a request picks its listener from ANSWERS, and one server
 * serves all the tests. What a test sees therefore depends on real connections and on short waits,
 * which have to keep their order: the server's pause before it cuts off is shorter than the
 * reader's.
 */
import assert from "node:assert/strict";
import { once } from "node:events";
import { createServer, type RequestListener } from "node:http";
import type { AddressInfo, Socket } from "node:net";
import { Readable } from "node:stream";
import { after, before, describe, test } from "node:test";
import { setTimeout } from "node:timers/promises";
import { createGzip } from "node:zlib";
import { readRequestFailure, sendHttpRequest } from "./index.ts";

/**
 * Connections that have already carried a request to "/closed-when-used-again". Held weakly, so a
 * closed socket can be collected.
 */
const knownSockets = new WeakSet<Socket>();

const ANSWERS: Record<string, RequestListener> = {
  "/echo": (request, response) => request.pipe(response),
  "/moved": (_, response) => response.writeHead(308, { location: "/echo" }).end(),
  "/circle": (_, response) => response.writeHead(308, { location: "/circle" }).end(),
  "/form": (_, response) => response.writeHead(302, { location: "/echo" }).end("see there"),
  "/elsewhere": (_, response) =>
    response.writeHead(307, { location: "http://other.example/v1" }).end(),
  "/cut-off": async (_, response) => {
    // The pause lets the head and "half" go out first, so that the client has an answer that then
    // breaks off, and not a request without one.
    response.write("half");
    await setTimeout(20);
    response.destroy();
  },
  "/closed-when-used-again": ({ socket }, response) => {
    // Destroys the socket without a word on its second request, as a server does that gives up an
    // idle connection just as it is used again.
    if (knownSockets.has(socket)) socket.destroy();
    else response.end("new");
    knownSockets.add(socket);
  },
  "/refused": (_, response) => response.writeHead(401).end("no"),
  "/endless": (_, response) => response.write("half"),
  "/packed": async (_, response) => {
    response.writeHead(200, { "content-encoding": "gzip" });
    const packer = createGzip();
    packer.pipe(response);
    packer.write("first ");
    // Without the flush, gzip could hold "first " back until the end, and both parts would arrive
    // together.
    packer.flush();
    await setTimeout(50);
    packer.end("second");
  },
};

describe("sendHttpRequest", () => {
  const server = createServer((request, response) => ANSWERS[request.url!]!(request, response));
  let url = "";
  before(async () => {
    // Port 0 lets the system choose a free one, which address() knows only once the server
    // listens.
    await once(server.listen(0, "127.0.0.1"), "listening");
    url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  });
  // "/endless" never finishes its answer, so connections that are still open are ended by force.
  after(() => server.close().closeAllConnections());

  const post = async (path: string, signal?: AbortSignal) => {
    const reply = await sendHttpRequest(url + path, { method: "POST", body: "hello", signal });
    return `${reply.status} ${await reply.text()}`;
  };

  test("a redirect is followed within the origin, when the request stays the same", async () => {
    // 308 keeps method and body, so "/echo" returns "hello". A 302 may turn a POST into a GET, so
    // that answer is handed over as it is.
    assert.equal(await post("/moved"), "200 hello");
    assert.equal(await post("/form"), "302 see there");
    await assert.rejects(post("/circle"), /redirects more than 5 times/);
    await assert.rejects(post("/elsewhere"), /redirects to http:\/\/other\.example, where the key/);
  });

  test("an answer that breaks off fails, also for a reader who comes late", async () => {
    await assert.rejects(post("/cut-off"), { code: "ECONNRESET" });
    // Nothing but the signal can end this request.
    await assert.rejects(post("/endless", AbortSignal.timeout(20)));
    const reply = await sendHttpRequest(`${url}/cut-off`);
    // 60 ms is well past the cut at 20 ms: the connection breaks before anyone reads, and the
    // failure must still reach text().
    await setTimeout(60);
    const failure = await reply.text().catch((error: unknown) => error);
    assert.equal(
      readRequestFailure(failure),
      "The connection was closed before the answer was complete.",
    );
  });

  test("what only asks is asked again when the server closes a connection that was idle", async () => {
    const get = async () => (await sendHttpRequest(`${url}/closed-when-used-again`)).text();
    assert.equal(await get(), "new");
    // The second call meets the server's cut on the kept connection and gets "new" only by asking
    // again on another. The POST below is not repeated, since it might then take effect twice.
    assert.equal(await get(), "new");
    await assert.rejects(post("/closed-when-used-again"), { code: "ECONNRESET" });
  });

  test("a streamed body is sent again after a redirect, and no further once it is answered", async () => {
    const send = async (path: string, pieces: () => Iterable<string>) => {
      // A stream can be read only once, so the body is a function that makes a new one for each
      // sending.
      const body = () => Readable.from(pieces());
      const reply = await sendHttpRequest(url + path, { method: "POST", body });
      return `${reply.status} ${await reply.text()}`;
    };
    assert.equal(await send("/moved", () => ["hel", "lo"]), "200 hello");
    // Never reports that it is done; the test ends only if sending stops once the 401 is there.
    const endless = () => Iterator.from({ next: () => ({ value: "x".repeat(10_000) }) });
    assert.equal(await send("/refused", endless), "401 no");
    // map is lazy, so the failure comes while the body is being read, and has to arrive with its
    // own message.
    const failing = () => Iterator.from(["a"]).map(() => assert.fail("unreadable"));
    await assert.rejects(send("/echo", failing), { message: "unreadable" });
  });

  test("a packed answer is unpacked as it comes", async () => {
    const { body } = await sendHttpRequest(`${url}/packed`);
    const pieces: string[] = [];
    for await (const bytes of body!) pieces.push(Buffer.from(bytes).toString());
    // Two pieces show that the first was handed on during the server's pause of 50 ms; unpacking
    // only at the end would give one.
    assert.deepEqual(pieces, ["first ", "second"]);
  });
});
