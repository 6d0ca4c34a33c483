/*
 * Runs real bridges on the loopback interface and talks to them over HTTP, with a stub in place of
 * the fetch that would add the credential. `openBridge` joins the two ends: what a test posts goes
 * through the bridge to its stub, and the stub's reply comes back the same way, so a test can
 * compare what was sent with what arrived on either side. `await using` closes each bridge when
 * its test ends, even after a failed assertion.
 */
import assert from "node:assert/strict";
import { Readable } from "node:stream";
import { describe, test } from "node:test";
import { setTimeout } from "node:timers/promises";
import {
  sendHttpRequest,
  type HttpReply,
  type HttpRequestOptions,
} from "@orvanta/shared/http-request";
import { startLLMProxyBridge, type LLMProxyBridgeOptions } from "./proxy-bridge.ts";

/**
 * 52,428,800 bytes, written out again because the bridge doesn't export its own limit; the two
 * must change together.
 */
const MAX_BYTES = 50 * 1024 * 1024;

async function openBridge(
  fetchImpl: (url: string, options: HttpRequestOptions) => Promise<HttpReply>,
  options: Partial<LLMProxyBridgeOptions> = {},
) {
  const bridge = await startLLMProxyBridge({
    targetUrl: "http://server.example/relay/responses",
    // The default gives every stub an options object to destructure.
    fetchImpl: (url, request = {}) => fetchImpl(url, request),
    ...options,
  });
  // `request` is spread last, so a case can replace the method and even take the body away with
  // `body: undefined`.
  const post = (path: string, request: HttpRequestOptions = {}) =>
    sendHttpRequest(bridge.baseUrl + path, { method: "POST", body: "question", ...request });
  // A test may also close the bridge itself: `close` keeps its first promise, so disposal just
  // waits for that one again.
  return { ...bridge, post, [Symbol.asyncDispose]: bridge.close };
}

describe("a bridge", () => {
  test("hands requests and answers on, without keys and cookies", async () => {
    const seen: [url: string, options: HttpRequestOptions][] = [];
    await using bridge = await openBridge(async (url, options) => {
      seen.push([url, options]);
      const headers = { "set-cookie": "a=b", "content-encoding": "gzip", "x-request-id": "7" };
      return new Response("answer", { status: 429, statusText: "Slow down", headers });
    });
    // The query is ignored when the path is compared, and the target address is used as it stands,
    // so `ignored=1` must not turn up in the URL below.
    const reply = await bridge.post("/responses?ignored=1", {
      headers: { authorization: "a", "X-Api-Key": "b", cookie: "c", accept: "text/plain" },
    });
    assert.deepEqual([reply.status, reply.statusText], [429, "Slow down"]);
    assert.equal(await reply.text(), "answer");
    assert.equal(reply.headers.get("x-request-id"), "7");
    for (const name of ["set-cookie", "content-encoding"])
      assert.equal(reply.headers.get(name), undefined);

    const [[url, { method, headers, body }]] = seen as [[string, HttpRequestOptions]];
    assert.deepEqual(
      [url, method, String(body)],
      ["http://server.example/relay/responses", "POST", "question"],
    );
    // Full equality shows that `host` and the connection headers are gone too, not just the three
    // keys.
    assert.deepEqual(headers, { "user-agent": "Orvanta", accept: "text/plain" });
  });

  test("knows one address only, and bodies up to 50 MiB", async () => {
    await using bridge = await openBridge(async () => new Response("answer"), {
      protocol: "anthropic",
    });
    const tooLarge = '413 {"error":{"message":"Request body exceeds the 50 MiB limit."}}';
    // The oversized cases reach 413 by different ways. The first merely announces 52,428,801 bytes
    // and is refused by its header before the body is read; the second is chunked, so the bridge
    // has to count the bytes as they come.
    const cases: [path: string, options: HttpRequestOptions, answer: string][] = [
      ["/messages", {}, "200 answer"],
      ["/responses", {}, '404 {"error":{"message":"Not found."}}'],
      ["/messages", { method: "GET", body: undefined }, '404 {"error":{"message":"Not found."}}'],
      [
        "/messages",
        { headers: { "content-length": `${MAX_BYTES + 1}`, connection: "close" } },
        tooLarge,
      ],
      [
        "/messages",
        { body: Buffer.alloc(MAX_BYTES + 1), headers: { "transfer-encoding": "chunked" } },
        tooLarge,
      ],
    ];
    for (const [path, options, answer] of cases) {
      const reply = await bridge.post(path, options);
      assert.equal(`${reply.status} ${await reply.text()}`, answer);
    }
  });

  test("says nothing about a credential that failed", async () => {
    await using bridge = await openBridge(async () => {
      throw new Error("The token t0k3n has expired.");
    });
    const reply = await bridge.post("/responses");
    const message = "Orvanta Server AI 代理请求失败。";
    assert.equal(
      `${reply.status} ${await reply.text()}`,
      `502 ${JSON.stringify({ error: { message } })}`,
    );
  });

  test("cancels the request of a client that hangs up, and all of them when it closes", async () => {
    const signals: AbortSignal[] = [];
    const controller = new AbortController();
    await using bridge = await openBridge(
      async (_, { signal }) => {
        signals.push(signal!);
        // Keeps both answers open, since a finished one would have nothing left to cancel.
        const body = Readable.from(neverEnd());
        return { status: 200, statusText: "OK", headers: new Map(), body, text: async () => "" };
      },
      { signal: controller.signal },
    );
    const abort = new AbortController();
    // Resolves although no answer ends, because the bridge flushes the headers first. Both signals
    // have been collected by then.
    const replies = await Promise.all([
      bridge.post("/responses", { signal: abort.signal }),
      bridge.post("/responses"),
    ]);
    const [, other] = replies;
    abort.abort();
    // The bridge learns of the hang-up from its response's "close" event, some time after
    // `abort()` returns. Either request may have come first, so the signals are searched rather
    // than indexed.
    while (!signals.some(({ aborted }) => aborted)) await setTimeout(5);
    assert.ok(signals.some(({ aborted }) => !aborted));

    controller.abort(new Error("enough"));
    // The signal has already begun the closing; this waits for the same promise.
    await bridge.close();
    assert.ok(signals.every(({ aborted }) => aborted));
    await assert.rejects(other.text());
    await assert.rejects(bridge.post("/responses"), { code: "ECONNREFUSED" });
    // A signal that has fired beforehand is thrown as its reason before a server is created.
    await assert.rejects(
      openBridge(async () => new Response(), { signal: controller.signal }),
      /enough/,
    );
  });
});

async function* neverEnd() {
  yield "begun";
  await new Promise(() => {});
}
