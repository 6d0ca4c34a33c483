/*
 * Runs the providers from end to end, against a local server that plays the vendor or against a
 * fetch function that returns prepared replies. The first group covers how answers, refusals and
 * broken streams are read, the second what is sent and when it is sent again, the third how a
 * provider is built from environment variables. Most tests go through startVendor, which records
 * the questions, and readStream, which turns a stream into its text, its finish chunk and its
 * failure. The last group changes process.env and puts it back after each test.
 */
import assert from "node:assert/strict";
import { afterEach, describe, test } from "node:test";
import { setTimeout } from "node:timers/promises";
import { startServer, type ModelAnswer, type ModelQuestion } from "@orvanta/testing/server";
import {
  createLLMProvider,
  createLLMProviderFromWorkflowEnv,
  parseLLMProviderType,
  type LLMProviderOptions,
  type LLMProviderType,
  type WorkflowLLMMessage,
  type WorkflowLLMProvider,
} from "./index.ts";

/**
 * The two OpenAI protocols share a base address; the endpoint that each provider appends tells
 * them apart. The Record type demands an entry for each provider type, so a new one joins the
 * loops over TYPES.
 */
const ADDRESSES: Record<LLMProviderType, string> = {
  "openai-completion": "/openai/v1",
  "openai-responses": "/openai/v1",
  anthropic: "/anthropic/v1",
};
const TYPES = Object.keys(ADDRESSES) as LLMProviderType[];
/**
 * It is longer than the eight characters below which hideKey leaves a key alone, so tests can
 * expect "…" in its place.
 */
const API_KEY = "a-key-that-nobody-may-see";

/** A vendor of its own, which answers as it is told and keeps what it was asked. */
async function startVendor(answer: (asked: number) => Partial<ModelAnswer>) {
  const questions: ModelQuestion[] = [];
  const server = await startServer({
    answerModel(question) {
      // Recorded before answer is called, so the first question is number 1. What answer returns
      // overrides the default pieces; an empty object leaves "Good day" in two pieces.
      questions.push(question);
      return { pieces: ["Good ", "day"], ...answer(questions.length) };
    },
  });
  const connect = (type: LLMProviderType, options?: Partial<LLMProviderOptions>) => {
    // The spaces and the closing slash are deliberate: whoever connects this way also checks that
    // the provider tidies its base URL.
    const baseURL = ` ${server.url}${ADDRESSES[type]}/ `;
    // Options come last, so a test can replace any of the settings before them.
    return createLLMProvider({ type, apiKey: API_KEY, baseURL, ...options });
  };
  // Callers hold the vendor with "await using", which closes the server even when an assertion
  // fails.
  return { questions, connect, [Symbol.asyncDispose]: () => server.close() };
}

/** Reads to the end, or up to the first piece of text where there is a controller to abort with. */
async function readStream(provider: WorkflowLLMProvider, abort?: AbortController) {
  const pieces: string[] = [];
  let end: unknown;
  let failure: any;
  try {
    // The stream is opened inside the try, so an error at the start and one in the middle both end
    // up in failure.
    const stream = provider.stream({ prompt: "Hello?", abortSignal: abort?.signal });
    for await (const chunk of stream) {
      // Any chunk that isn't text replaces end, so end holds the last of them, or undefined if
      // none came.
      if (chunk.type === "text-delta") pieces.push(chunk.text);
      else end = chunk;
      // With a controller, the abort follows the first chunk, and its reason is what the failure
      // should report.
      abort?.abort(new Error("Enough"));
    }
  } catch (error) {
    failure = error;
  }
  // The bar shows where the pieces met: "Good |day" proves that two chunks arrived, which "Good
  // day" couldn't. The failure is returned, not thrown, so that a test can also look at the text
  // that came before it.
  return { text: pieces.join("|"), end, failure };
}

describe("a vendor's answer", () => {
  for (const type of TYPES) {
    test(`${type}: whole or in pieces, with its tokens`, async () => {
      await using vendor = await startVendor(() => ({}));
      const provider = vendor.connect(type);
      const { text, finishReason, usage } = await provider.chat({ prompt: "Hello?" });
      assert.deepEqual([text, finishReason], ["Good day", "stop"]);
      const { inputTokens, outputTokens, totalTokens } = usage!;
      // The three counts differ, so a mix-up between the fields would show.
      assert.deepEqual([inputTokens, outputTokens, totalTokens], [1, 2, 3]);

      const streamed = await readStream(provider);
      assert.equal(streamed.text, "Good |day");
      // The stream must report the same reason and usage as the whole answer did. The comparison
      // is partial because the finish chunk may carry more, such as provider metadata.
      assert.partialDeepStrictEqual(streamed.end, { type: "finish", finishReason, usage });
    });

    test(`${type}: what breaks off or is refused is a failure`, async () => {
      const refusal = { status: 400, message: `No, ${API_KEY}!` };
      // Each case holds an answer, the text that gets through before the failure, and the cause.
      // The answers are functions because each vendor is asked twice, and a generator that has run
      // once yields nothing more.
      const cases: [() => Partial<ModelAnswer>, text: string, cause: RegExp][] = [
        [() => ({ pieces: breakOff() }), "Good ", /closed before the answer was complete/],
        [() => ({ refusal }), "", /^No, …!$/],
      ];
      for (const [answer, text, cause] of cases) {
        await using vendor = await startVendor(answer);
        // Without retries, each call below puts just one question to the vendor.
        const provider = vendor.connect(type, { defaults: { maxRetries: 0 } });
        const streamed = await readStream(provider);
        assert.equal(streamed.text, text);
        // One failure has two names: stream_interrupted when streaming and provider_call from
        // chat. The vendor's own words are in safeCause, with the key already hidden.
        assert.equal(streamed.failure.type, "stream_interrupted");
        assert.match(streamed.failure.safeCause.message, cause);
        await assert.rejects(provider.chat({ prompt: "Hello?" }), { type: "provider_call" });
      }
    });
  }

  test("an abort in the middle is a failure", async () => {
    // This answer never finishes by itself, so only the abort can bring the test to its end.
    await using vendor = await startVendor(() => ({ pieces: neverEnd() }));
    const provider = vendor.connect("anthropic");
    const { text, failure } = await readStream(provider, new AbortController());
    assert.equal(text, "Good ");
    assert.equal(failure.type, "stream_interrupted");
    assert.equal(failure.safeCause.message, "Enough");
  });

  test("a stream whose last word is that it is done is complete without a reason", async () => {
    // No choice has a finish_reason. The closing [DONE] alone makes the answer complete, and the
    // reason is then "other". Without it the same text counts as cut short, as a later test shows.
    const body = `data: {"choices":[{"delta":{"content":"Good"}}]}\n\ndata: [DONE]\n\n`;
    const fetch = async () => new Response(body);
    const provider = createLLMProvider({ type: "openai-completion", apiKey: API_KEY, fetch });
    const { text, end } = await readStream(provider);
    assert.equal(text, "Good");
    assert.partialDeepStrictEqual(end, { type: "finish", finishReason: "other" });
  });

  test("an answer that is not quite in order is one all the same", async () => {
    const piece = `{"choices":[{"delta":{"content":"Good"},"finish_reason":"stop"}]}`;
    const whole = `{"choices":[{"message":{"content":"Good"},"finish_reason":"stop"}]}`;
    // The first reply opens with an empty event and lacks the blank line after its last one. The
    // second breaks off inside an event after the finish reason has come, so the torn rest is
    // dropped. The third is a whole JSON answer to a request for a stream.
    const replies = [
      new Response(`data:\n\ndata: ${piece}`),
      new Response(`data: ${piece}\n\ndata: {"choi`),
      Response.json(JSON.parse(whole)),
    ];
    for (const reply of replies) {
      const fetch = async () => reply;
      const provider = createLLMProvider({ type: "openai-completion", apiKey: API_KEY, fetch });
      const { text, end } = await readStream(provider);
      assert.equal(text, "Good");
      assert.partialDeepStrictEqual(end, { type: "finish", finishReason: "stop" });
    }
  });

  test("a refusal is told in the vendor's words, wherever they stand", async () => {
    // The cases also fix which wording wins: error.message goes before detail, and several errors
    // are joined with "; ". Plain text is trimmed and its key hidden, while an HTML page is of no
    // use as a message and gives way to the status.
    const cases: [body: object | string, message: string][] = [
      [{ detail: "Not authenticated" }, "Not authenticated"],
      [{ detail: [{ loc: ["model"], msg: "Field required" }] }, "Field required"],
      [{ error: { message: "No such model" }, detail: "x" }, "No such model"],
      [[{ error: { code: 400, message: "No such model" } }], "No such model"],
      [
        { success: false, errors: [{ message: "No such model" }, "Too long"] },
        "No such model; Too long",
      ],
      [{ Message: "No such model" }, "No such model"],
      [`No ${API_KEY}\n`, "No …"],
      ["<!DOCTYPE html><h1>No such page</h1>", "HTTP 422"],
    ];
    for (const [body, message] of cases) {
      // A string is sent as it stands, because Response.json would put it in quotes. The reply is
      // built anew for each call, since a body can be read only once.
      const fetch = async () =>
        typeof body === "string"
          ? new Response(body, { status: 422 })
          : Response.json(body, { status: 422 });
      const provider = createLLMProvider({ type: "anthropic", apiKey: API_KEY, fetch });
      const { failure } = await readStream(provider);
      assert.equal(failure.safeCause.message, message);
    }
  });

  test("a model that refuses is heard, and its answer marked", async () => {
    const part = { type: "refusal", refusal: "I won't." };
    const output = [{ type: "message", content: [part] }];
    // Both vendors report a normal end, "stop" or "completed", though the model refused. The
    // provider has to notice the refusal itself and answer "content-filter".
    const cases: [LLMProviderType, reply: object, events: object[]][] = [
      [
        "openai-completion",
        { choices: [{ message: { content: null, refusal: "I won't." }, finish_reason: "stop" }] },
        [
          { choices: [{ delta: { refusal: "I " } }] },
          { choices: [{ delta: { refusal: "won't." } }] },
          { choices: [{ delta: {}, finish_reason: "stop" }] },
        ],
      ],
      [
        "openai-responses",
        { status: "completed", output },
        [
          { type: "response.refusal.delta", delta: "I " },
          { type: "response.refusal.delta", delta: "won't." },
          { type: "response.completed", response: { status: "completed", output } },
        ],
      ],
    ];
    for (const [type, reply, events] of cases) {
      const streamed = events.map((event) => `data: ${JSON.stringify(event)}\n\n`).join("");
      // The order matters: chat takes the whole reply first, then readStream takes the events. A
      // third request would find the list empty.
      const replies = [Response.json(reply), new Response(streamed)];
      const fetch = async () => replies.shift()!;
      const provider = createLLMProvider({ type, apiKey: API_KEY, fetch });
      const { text, finishReason } = await provider.chat({ prompt: "Help me!" });
      assert.deepEqual([text, finishReason], ["I won't.", "content-filter"]);
      const { text: pieces, end } = await readStream(provider);
      assert.equal(pieces, "I |won't.");
      assert.partialDeepStrictEqual(end, { finishReason: "content-filter" });
    }
  });

  test("half an answer is told to whoever has set no limit", async (t) => {
    // Keeps the warnings out of the test's output and counts them; the mock is undone when the
    // test ends.
    const log = t.mock.method(console, "error", () => {});
    const choices = [{ message: { content: "Once upon" }, finish_reason: "length" }];
    const fetch = async () => Response.json({ choices });
    // The counts are running totals on one mock, so the order of the cases matters. With a limit
    // of 9 nothing is logged; without one, chat and the stream add a line each, which makes 2.
    for (const [maxOutputTokens, lines] of [
      [9, 0],
      [undefined, 2],
    ] as const) {
      const defaults = { maxOutputTokens };
      const provider = createLLMProvider({
        type: "openai-completion",
        apiKey: "any",
        defaults,
        fetch,
      });
      assert.equal((await provider.chat({ prompt: "Tell me!" })).text, "Once upon");
      assert.equal((await readStream(provider)).text, "Once upon");
      assert.equal(log.mock.callCount(), lines);
    }
    assert.match(log.mock.calls[0]!.arguments[0], /cut off.* maxOutputTokens/);
  });

  test("a stream that ends too early, or tells of a failure itself, is one", async () => {
    // The first case has neither a finish reason nor [DONE], so the text that came can't pass for
    // a whole answer. In the others the vendor reports the failure inside a stream whose status is
    // 200.
    const cases: [LLMProviderType, events: object[], cause: string][] = [
      [
        "openai-completion",
        [{ choices: [{ delta: { content: "Good" } }] }],
        "The model's answer ended before it was complete.",
      ],
      ["openai-completion", [{ error: { message: "Out of breath" } }], "Out of breath"],
      [
        "openai-responses",
        [{ type: "response.failed", response: { error: { message: "Out of breath" } } }],
        "Out of breath",
      ],
      ["anthropic", [{ type: "error", error: { message: "Overloaded" } }], "Overloaded"],
    ];
    for (const [type, events, cause] of cases) {
      // The lines end in \r\n here, so the reader must also cope with carriage returns.
      const body = events.map((event) => `data: ${JSON.stringify(event)}\r\n\r\n`).join("");
      const fetch = async () => new Response(body);
      const { failure } = await readStream(createLLMProvider({ type, apiKey: API_KEY, fetch }));
      assert.equal(failure.safeCause.message, cause);
    }
  });
});

async function* breakOff() {
  yield "Good ";
  // The pause gives the first piece time to go out before the error; the test expects to have
  // received it.
  await setTimeout(20);
  throw new Error("broken off");
}

async function* neverEnd() {
  yield "Good ";
  // A promise that never settles keeps the answer open for good.
  await new Promise(() => {});
}

describe("a request", () => {
  const image = "data:image/png;base64,AAAA";
  // Whole bodies are compared, so a surplus field fails the test as surely as a missing one. That
  // is how the absent temperature is checked.
  const expected: Record<LLMProviderType, object> = {
    "openai-completion": {
      model: "gpt-4.1-mini",
      messages: [
        { role: "system", content: "Be kind." },
        {
          role: "user",
          content: [
            { type: "text", text: "Who is this?" },
            { type: "image_url", image_url: { url: image } },
          ],
        },
      ],
      top_p: 0.5,
      max_tokens: 9,
      user: "ada",
    },
    "openai-responses": {
      model: "gpt-4.1-mini",
      instructions: "Be kind.",
      input: [
        {
          role: "user",
          content: [
            { type: "input_text", text: "Who is this?" },
            { type: "input_image", image_url: image },
          ],
        },
      ],
      tools: [{ type: "web_search", search_context_size: "medium" }],
      top_p: 0.5,
      max_output_tokens: 9,
      user: "ada",
    },
    anthropic: {
      model: "claude-haiku-5-5",
      system: [{ type: "text", text: "Be kind." }],
      messages: [
        {
          role: "user",
          content: [
            { type: "text", text: "Who is this?" },
            {
              type: "image",
              source: { type: "base64", media_type: "image/png", data: "AAAA" },
            },
          ],
        },
      ],
      tools: [{ type: "web_search_20250305", name: "web_search", max_uses: 5 }],
      top_p: 0.5,
      max_tokens: 9,
      user: "ada",
    },
  };

  for (const type of TYPES) {
    test(`${type}: is written as the vendor reads it`, async () => {
      await using vendor = await startVendor(() => ({}));
      // The search is left out for openai-completion, where creating the provider would throw.
      const provider = vendor.connect(type, {
        system: "Be kind.",
        defaults: { temperature: 0.2, topP: 0.5 },
        webSearch: type !== "openai-completion",
      });
      // The messages win over the prompt. The explicit undefined removes the default temperature
      // of 0.2, while topP, which isn't mentioned, keeps its default of 0.5. The provider options
      // land at the top level of the body.
      await provider.chat({
        prompt: "not sent beside messages",
        messages: [
          {
            role: "user",
            content: [
              { type: "text", text: "Who is this?" },
              { type: "image", image, mediaType: "image/png" },
            ],
          },
        ],
        temperature: undefined,
        maxOutputTokens: 9,
        providerOptions: { user: "ada" },
      });
      assert.deepEqual(vendor.questions[0]!.body, expected[type]);
    });
  }

  test("takes a picture as an address, as base64 and as bytes", async () => {
    // With latin1 each character becomes one byte, so these are the opening bytes by which PNG and
    // JPEG files are known.
    const png = Buffer.from("\x89PNG\r\n\x1a\n", "latin1");
    const photo = Buffer.from("\xff\xd8\xff\xe0", "latin1");
    const pngUrl = `data:image/png;base64,${png.toString("base64")}`;
    const address = "https://stand-in.example/a";
    // Each case holds a picture, the URL it should become and the media type claimed for it. The
    // photo is claimed to be a PNG but goes out as a JPEG, so the bytes outrank the claim; where
    // they tell nothing, the claim stands. The ArrayBuffer is taken from a copy because a Buffer
    // may share a larger one. The JSON round trip gives the plain object that a Buffer becomes
    // when it is saved.
    const pictures: [image: unknown, url: string, mediaType?: string][] = [
      [address, address],
      [new URL(address), address],
      [pngUrl, pngUrl],
      [png, pngUrl],
      [new Uint8Array(png), pngUrl],
      [new Uint8Array(png).buffer, pngUrl],
      [JSON.parse(JSON.stringify(png)), pngUrl],
      [png.toString("base64"), pngUrl],
      [photo, "data:image/jpeg;base64,/9j/4A==", "image/png"],
      ["data:image/png;base64,/9j/4A==", "data:image/jpeg;base64,/9j/4A==", "image/png"],
      ["AAAA", "data:image/bmp;base64,AAAA", "image/bmp"],
    ];
    const content = pictures.map(([image, , mediaType]) => ({ type: "image", image, mediaType }));
    await using vendor = await startVendor(() => ({}));
    const provider = vendor.connect("openai-completion");
    await provider.chat({ messages: [{ role: "user", content }] });
    // All pictures travel in one message, so their order is checked too.
    const written = pictures.map(([, url]) => ({ type: "image_url", image_url: { url } }));
    assert.deepEqual(vendor.questions[0]!.body.messages, [{ role: "user", content: written }]);
  });

  test("has nothing of earlier messages for which the vendor would refuse all later ones", async () => {
    const messages: WorkflowLLMMessage[] = [
      { role: "system", content: " " },
      {
        role: "user",
        content: [
          { type: "text", text: "" },
          { type: "image", image },
        ],
      },
      { role: "assistant", content: "" },
      { role: "user", content: "Hello?" },
      { role: "tool", content: "It rains." },
      { role: "user", content: [{ type: "text", text: "Why?" }] },
    ];
    // Takes the messages at index 3 and 5, which Anthropic gets unchanged.
    const [, , , hello, , why] = messages;
    const source = { type: "base64", media_type: "image/png", data: "AAAA" };
    const rain = { role: "user", content: "It rains." };
    // Anthropic gets no blank system text, empty part or empty assistant turn, and the tool's
    // message becomes a user's. The completion protocol keeps the blanks but merges the last three
    // messages into one: the two strings are joined by an empty line, and the part from the list
    // follows.
    const expected: Partial<Record<LLMProviderType, object[]>> = {
      anthropic: [{ role: "user", content: [{ type: "image", source }] }, hello!, rain, why!],
      "openai-completion": [
        messages[0]!,
        {
          role: "user",
          content: [
            { type: "text", text: "" },
            { type: "image_url", image_url: { url: image } },
          ],
        },
        messages[2]!,
        {
          role: "user",
          content: [
            { type: "text", text: "Hello?\n\nIt rains." },
            { type: "text", text: "Why?" },
          ],
        },
      ],
    };
    for (const [type, written] of Object.entries(expected)) {
      await using vendor = await startVendor(() => ({}));
      await vendor.connect(type as LLMProviderType).chat({ messages, system: "" });
      const { body } = vendor.questions[0]!;
      // The empty system text passed to chat must not appear as a field either.
      assert.deepEqual([body.messages, body.system], [written, undefined]);
    }
  });

  test("is sent again when the vendor is busy", async () => {
    const refusal = { status: 429, message: "Later.", headers: { "retry-after": "0" } };
    // Questions 1 and 2 are refused and the third is answered, which makes 3 in all without any
    // retry setting. The retry-after of 0 saves the test from waiting.
    await using vendor = await startVendor((asked) => (asked < 3 ? { refusal } : {}));
    const provider = vendor.connect("openai-completion");
    assert.equal((await provider.chat({ prompt: "Hello?" })).text, "Good day");
    assert.equal(vendor.questions.length, 3);
  });

  test("says that its key holds what nobody sees", async () => {
    const apiKey = `${API_KEY}\u200b`;
    // If the key were sent after all, the failure would say "sent" instead of the message expected
    // below.
    const fetch = async () => assert.fail("sent");
    const provider = createLLMProvider({ type: "anthropic", apiKey, fetch });
    const { failure } = await readStream(provider);
    assert.equal(
      failure.safeCause.message,
      "The API key holds a character that can't be seen or sent (U+200B). Copy the key again.",
    );
  });

  test("goes without the settings that the model refuses", async () => {
    // Question 1 is refused for its temperature and question 2 for max_tokens; from question 3 on
    // there is no message left, so the vendor answers.
    const messages = [
      "Unsupported value: 'temperature' does not support 0 with this model.",
      "Unsupported parameter: 'max_tokens' is not supported. Use 'max_completion_tokens' instead.",
    ];
    await using vendor = await startVendor((asked) => {
      const message = messages[asked - 1];
      return message ? { refusal: { status: 400, message } } : {};
    });
    const provider = vendor.connect("openai-completion");
    const input = { prompt: "Hello?", temperature: 0, maxOutputTokens: 50 };
    await provider.chat(input);
    await provider.chat(input);
    // The first chat takes three questions and the second just one, because the provider remembers
    // what the model refused.
    assert.equal(vendor.questions.length, 4);
    const { temperature, max_completion_tokens } = vendor.questions[3]!.body;
    // The temperature is dropped, but the limit survives under the name that the refusal
    // suggested.
    assert.deepEqual([temperature, max_completion_tokens], [undefined, 50]);

    // Other wordings must lead to a second try as well, even one that names no setting.
    const refusals = [
      [400, "invalid temperature: only 1 is allowed for this model"],
      [422, "Extra inputs are not permitted"],
      [400, "Unrecognized request argument supplied: stream_options"],
    ] as const;
    for (const [status, message] of refusals) {
      const refusal = { status, message };
      await using other = await startVendor((asked) => (asked === 1 ? { refusal } : {}));
      const { text } = await readStream(other.connect("openai-completion", { defaults: input }));
      // The message labels the assertion, so a failing case can be told from the others.
      assert.equal(text, "Good |day", message);
    }
  });

  test("a web search needs a protocol that has one", () => {
    assert.throws(
      () => createLLMProvider({ type: "openai-completion", apiKey: API_KEY, webSearch: true }),
      {
        type: "input_validation",
        message: "Web search requires the OpenAI Responses or Anthropic provider.",
      },
    );
  });
});

describe("a provider from the environment", () => {
  const names = "LLM_TYPE TYPE LLM_API_KEY LLM_BASE_URL LLM_MODEL API_KEY BASE_URL".split(" ");
  // Read before any test runs, so these are the values from outside.
  const saved = names.map((name) => process.env[name]);
  // Values are matched to names by position, and a name without a value is removed, so an empty
  // list clears them all.
  const setEnv = (values: (string | undefined)[]) =>
    names.forEach((name, index) => {
      // Assigning undefined would store the text "undefined", so the variable has to be deleted.
      if (values[index] === undefined) delete process.env[name];
      else process.env[name] = values[index];
    });
  afterEach(() => setEnv(saved));

  test("takes the first name that has a value", async () => {
    let asked: ModelQuestion | undefined;
    await using server = await startServer({
      answerModel(question) {
        asked = question;
        return { pieces: ["Good day"] };
      },
    });
    // The blank LLM_TYPE is passed over and TYPE supplies "chat". The blank LLM_MODEL leaves the
    // provider with its default model.
    setEnv([" ", "chat", API_KEY, `${server.url}/openai/v1`, " "]);
    await createLLMProviderFromWorkflowEnv().chat({ prompt: "Hello?" });
    assert.equal(asked?.modelId, "gpt-4.1-mini");
    assert.equal(asked.headers.get("authorization"), `Bearer ${API_KEY}`);

    // The key is gone as well, but the type is read first and is the one reported.
    setEnv([]);
    assert.throws(createLLMProviderFromWorkflowEnv, {
      message: "Missing required environment variable: LLM_TYPE.",
      metadata: { env: "LLM_TYPE", aliases: ["TYPE"] },
    });
  });

  test("a model's key doesn't go to the server of a shop", async () => {
    const shop = "https://shop.example";
    // It can't be sent, and the refusal tells where it would have gone.
    const key = `${API_KEY}\u200b`;
    // BASE_URL counts only when the key came from API_KEY. Beside LLM_API_KEY it is ignored, and
    // the address is LLM_BASE_URL or else the vendor's public one.
    const cases: [names: object, address: string][] = [
      [{ LLM_API_KEY: key, BASE_URL: shop }, "https://api.openai.com/v1"],
      [
        { LLM_API_KEY: key, BASE_URL: shop, LLM_BASE_URL: "https://own.example" },
        "https://own.example",
      ],
      [{ API_KEY: key, BASE_URL: shop }, shop],
    ];
    for (const [values, address] of cases) {
      setEnv([]);
      // Runs after the clearing, so nothing from the case before is left among these names.
      Object.assign(process.env, { LLM_TYPE: "chat" }, values);
      const { failure } = await readStream(createLLMProviderFromWorkflowEnv());
      assert.equal(failure.safeCause.url, `${address}/chat/completions`);
    }
  });

  test("the type may be written in many ways", () => {
    const cases = {
      " CLAUDE ": "anthropic",
      Responses: "openai-responses",
      OPENAI_CHAT: "openai-completion",
      "openai chat": "openai-completion",
    };
    for (const [text, type] of Object.entries(cases))
      assert.equal(parseLLMProviderType(text), type);
    // Inner spaces aren't collapsed, so two of them make an unknown name. "constructor" is a
    // property that plain objects inherit, and it must not pass for a type.
    for (const text of ["gpt", "openai  chat", "constructor"]) {
      assert.throws(() => parseLLMProviderType(text), {
        message: `Unsupported LLM provider type "${text}". Expected one of: openai-completion, openai-responses, anthropic.`,
        metadata: { providerType: text },
      });
    }
  });
});
