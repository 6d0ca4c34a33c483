/*
 * Follows server-issued credentials from the environment variables that name a server, through the
 * manager that fetches and renews them, to the providers and bridges that spend them. Most tests
 * build their manager with `createManager`, which answers from memory with what `createCatalog`
 * makes and reads a clock that the test moves by hand, so expiry needs no waiting. The last two
 * run against a test server instead, to cover the whole way to a model's answer.
 */
import assert from "node:assert/strict";
import { after, describe, test } from "node:test";
import type { HttpRequestOptions } from "@orvanta/shared/http-request";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { startServer } from "@orvanta/testing/server";
import { resolveServerLLMConnection } from "./connection.ts";
import { ServerLLMCredentialManager } from "./manager.ts";

const CONNECTION = { serverUrl: "http://server.example", token: "account-key" };
const MINUTE = 60_000;

describe("the connection to the server", () => {
  const home = createTemporaryFolder({ after });
  // Both folders are an empty temporary one, so a login kept on the machine that runs the tests
  // can't slip into the result.
  const resolve = (env: Record<string, string>) =>
    resolveServerLLMConnection({ HOME: home, ORVANTA_CLI_AUTH_DIR: home, ...env });

  test("comes from the first pair that is set", () => {
    const account = {
      ORVANTA_SERVER_URL: "https://Server.example/",
      ORVANTA_SERVER_ADMIN_KEY: " k ",
    };
    // Blank values count as not set, so this pair is passed over and the account's is used.
    const blank = { WORKFLOW_LLM_SERVER_URL: " ", WORKFLOW_LLM_SERVER_TOKEN: "" };
    // The host comes out in lower case, the closing slash is dropped and the key is trimmed.
    const expected = { serverUrl: "https://server.example", token: "k" };
    assert.deepEqual(resolve({ ...account, ...blank }), expected);

    const own = {
      WORKFLOW_LLM_SERVER_URL: "http://own.example/a/",
      WORKFLOW_LLM_SERVER_TOKEN: "t",
    };
    assert.equal(resolve({ ...account, ...own }).serverUrl, "http://own.example/a");
    // Half a pair is an error, even though the account's complete pair would be there to fall back
    // on.
    assert.throws(() => resolve({ ...account, WORKFLOW_LLM_SERVER_URL: "http://own.example" }), {
      message: "WORKFLOW_LLM_SERVER_URL/WORKFLOW_LLM_SERVER_TOKEN must be configured together.",
    });
  });

  test("says what is wrong with it", () => {
    const cases: [Record<string, string>, key: string][] = [
      [{}, "orvantaServerLoginRequired"],
      [{ ORVANTA_SERVER_URL: "nowhere" }, "orvantaServerUrlInvalid"],
      [{ ORVANTA_SERVER_URL: "ftp://server.example" }, "orvantaServerUrlProtocolInvalid"],
    ];
    for (const [env, key] of cases) {
      // Completes the pair, so that the URL itself is what gets judged and not a missing key.
      const pair = env.ORVANTA_SERVER_URL ? { ...env, ORVANTA_SERVER_ADMIN_KEY: "k" } : env;
      assert.throws(
        () => resolve(pair),
        (error: any) => error.metadata.orvantaI18n.key === key,
      );
    }
  });
});

/** A server whose catalog is at hand, and which keeps what it was asked. */
function createManager(answer: () => object, now = 0) {
  const requests: [url: string, headers: HttpRequestOptions["headers"]][] = [];
  // An object, so that a test can move the time after the manager has been built; `now` reads it
  // afresh on each call.
  const clock = { now };
  const manager = new ServerLLMCredentialManager(CONNECTION, {
    now: () => clock.now,
    async fetchImpl(url, options) {
      requests.push([url, options?.headers]);
      // `answer` is called for each request, so a test can change what the server says between two
      // of them. The HTTP status is 200 even when the body reports a failure.
      return Response.json(answer());
    },
  });
  return { manager, requests, clock };
}

/**
 * `expiresIn` counts milliseconds from the epoch, on the same scale as the manual clock, and also
 * names the token: 10 * MINUTE gives "token-600000", expiring at 00:10 on the first day of 1970. A
 * token thus tells which catalog it came from. Fields of `credential` replace the defaults.
 */
function createCatalog(expiresIn: number, credential: object = {}) {
  return {
    errCode: 0,
    errMessage: "",
    data: {
      fetchedAt: "now",
      credentials: [
        {
          id: "c1",
          name: "Team",
          platform: "any",
          providerType: "anthropic",
          models: ["small", "large", "small"],
          proxyPath: "/relay/c1/",
          credentialToken: `token-${expiresIn}`,
          expiresAt: new Date(expiresIn).toISOString(),
          ...credential,
        },
      ],
    },
  };
}

describe("a server-issued credential", () => {
  test("is refreshed once for everybody, a minute before it expires", async () => {
    let expiresIn = 10 * MINUTE;
    const { manager, requests, clock } = createManager(() => createCatalog(expiresIn));
    await manager.list();
    // At 539,999 ms the token has 60,001 ms left, one more than the margin, so no request is made.
    clock.now = 9 * MINUTE - 1;
    assert.equal(await manager.readCredentialToken("c1"), "token-600000");
    assert.equal(requests.length, 1);

    // Exactly 60,000 ms are left now, which is enough to trigger the refresh.
    clock.now = 9 * MINUTE;
    expiresIn = 20 * MINUTE;
    // Ten readers at once have to share one refresh: with the request made by `list`, that makes
    // two in all.
    const tokens = await Promise.all(
      Array.from({ length: 10 }, () => manager.readCredentialToken("c1")),
    );
    assert.deepEqual(new Set(tokens), new Set(["token-1200000"]));
    assert.equal(requests.length, 2);
  });

  test("serves to its last second when the server can't be asked", async () => {
    let answer: object = createCatalog(10 * MINUTE);
    const { manager, clock } = createManager(() => answer);
    await manager.list();
    // A code other than 0 is a failure, despite the HTTP status of 200.
    answer = { errCode: 7, errMessage: "Closed for today." };
    // Well inside the last minute, so a refresh is due and fails, but the old token still has one
    // millisecond to go.
    clock.now = 10 * MINUTE - 1;
    assert.equal(await manager.readCredentialToken("c1"), "token-600000");
    // At the very moment of expiry the token no longer counts, and the server's own message comes
    // through.
    clock.now = 10 * MINUTE;
    await assert.rejects(manager.readCredentialToken("c1"), { message: "Closed for today." });
  });

  test("takes the place of every key that a request carries", async () => {
    const { manager, requests } = createManager(() => createCatalog(10 * MINUTE));
    await manager.list();
    for (const providerType of ["anthropic", "openai-responses"] as const) {
      // The catalog calls "c1" an Anthropic credential in both rounds, so it is the type given
      // here that decides which header carries the token.
      const send = manager.createCredentialFetch({ id: "c1", providerType });
      await send("http://vendor.example", {
        headers: { Authorization: "a", "x-api-key": "b", c: "d" },
      });
    }
    // The first request fetched the catalog. In the others both old keys are gone, whatever the
    // case of their names, while the unrelated header stays.
    assert.deepEqual(
      requests.slice(1).map(([, headers]) => headers),
      [
        { c: "d", "x-api-key": "token-600000" },
        { c: "d", authorization: "Bearer token-600000" },
      ],
    );
  });

  test("makes providers for its own models only", async () => {
    const { manager } = createManager(() => createCatalog(10 * MINUTE));
    const [handle] = await manager.list();
    // The second "small" is dropped and the order kept.
    assert.deepEqual(handle!.models, ["small", "large"]);
    // Rules out the field name `credentialToken` as well as its value.
    assert.equal(JSON.stringify(handle).includes("token"), false);
    assert.equal(handle!.createProvider({ model: " large " }).name, "anthropic");
    // The name is quoted as it was given, with its space, although spaces don't matter for the
    // comparison.
    assert.throws(() => handle!.createProvider({ model: " huge" }), {
      message: 'Model " huge" does not belong to AI configuration "Team".',
    });
    // The catalog has no `modelDetails`, so nothing says that "large" can search the web.
    assert.throws(() => handle!.createProvider({ model: "large ", webSearch: true }), {
      message: 'Model "large" does not support web search.',
    });
    await assert.rejects(handle!.startOpenAIProxyBridge(), {
      message: 'AI configuration "Team" does not support the OpenAI Responses proxy bridge.',
    });
  });

  test("is refused with its whole catalog when anything in it is out of order", async () => {
    const detail = { id: "small", name: "Small", capabilities: {} };
    const capabilities = { vision: true, webSearch: true, reasoning: true, toolCalling: true };
    // Each case spoils one field of an otherwise valid credential. The last two have details
    // without the four capabilities, and complete details for a model that isn't in `models`.
    const cases = [
      { models: ["small", " "] },
      { providerType: "openai-completion" },
      { proxyPath: "relay" },
      { credentialToken: " " },
      { expiresAt: "soon" },
      { modelDetails: {} },
      { modelDetails: [detail] },
      { modelDetails: [{ ...detail, id: "other", capabilities }] },
    ];
    for (const credential of cases) {
      const { manager } = createManager(() => createCatalog(MINUTE, credential));
      await assert.rejects(manager.list(), {
        message: "Orvanta Server returned an invalid AI credential catalog.",
      });
    }
  });

  test("is missing for a reason", async () => {
    // The bare `1` among the warnings isn't a record and is left out of the metadata. An empty
    // `errMessage` gives way to a message of the manager's own, and an answer that is an array has
    // no code, so the HTTP status is reported as `errCode`.
    const cases: [answer: object, message: RegExp, metadata: object][] = [
      [
        {
          errCode: 0,
          errMessage: "",
          data: {
            fetchedAt: "",
            credentials: [],
            warnings: [{ id: "1", name: "n", code: "PAUSED" }, 1],
          },
        },
        /^This account has no available server AI credentials/,
        { warnings: ["PAUSED"] },
      ],
      [
        { errCode: 3, errMessage: "" },
        /^The Orvanta Server AI credential request failed \(HTTP 200\)/,
        { status: 200, errCode: 3 },
      ],
      [["?"], /invalid response \(HTTP 200\)/, { errCode: 200 }],
    ];
    for (const [answer, message, metadata] of cases) {
      // Turns the rejection into a value. Should `list` succeed by mistake, the result has no
      // `message` and the match below fails.
      const failure = await createManager(() => answer)
        .manager.list()
        .catch((error) => error);
      assert.match(failure.message, message);
      assert.partialDeepStrictEqual(failure.metadata, metadata);
    }
  });

  test("reaches the vendors through the server's relay", async () => {
    await using server = await startServer({
      // Naming the model in the answer proves that its id made it through the relay.
      answerModel: ({ modelId }) => ({ pieces: [`This is ${modelId}.`] }),
    });
    const manager = new ServerLLMCredentialManager({ serverUrl: server.url, token: server.apiKey });
    for (const handle of await manager.list()) {
      const provider = handle.createProvider({ model: "stand-in", webSearch: true });
      assert.equal((await provider.chat({ prompt: "Who?" })).text, "This is stand-in.");
    }
  });

  test("stays a secret when the server repeats the key that it refuses", async () => {
    const keys: string[] = [];
    await using server = await startServer({
      answerModel({ headers }) {
        // Anthropic requests carry the bare key in `x-api-key`; the others send "Bearer" and the
        // key, of which the second word is taken.
        const key = headers.get("x-api-key") ?? headers.get("authorization")!.split(" ")[1]!;
        keys.push(key);
        return { pieces: [], refusal: { status: 403, message: `Not with ${key}.` } };
      },
    });
    const manager = new ServerLLMCredentialManager({ serverUrl: server.url, token: server.apiKey });
    for (const handle of await manager.list()) {
      const failure: any = await handle
        .createProvider({ model: "stand-in" })
        .chat({ prompt: "Who?" })
        .catch((error) => error);
      // The key that the server repeated has been replaced by an ellipsis before the error reaches
      // the caller.
      assert.equal(failure.safeCause.message, "Not with ….");
      const bridge = await handle.startLLMProxyBridge();
      // The bridge knows only the path of its own protocol and would answer 404 to the other.
      const endpoint = handle.providerType === "anthropic" ? "messages" : "responses";
      const reply = await fetch(`${bridge.baseUrl}/${endpoint}`, { method: "POST", body: "{}" });
      assert.match(await reply.text(), /Not with …\./);
      await bridge.close();
    }
    // Four calls fit two handles, each used once through a provider and once through a bridge. The
    // count would rise if a refusal were retried, and an empty list couldn't pass unnoticed.
    assert.equal(keys.length, 4);
  });
});
