/*
 * Runs the repairing fetch over canned replies and compares the text and the content-length that
 * come out. Incomplete messages must be filled in, and everything else must pass through
 * unchanged.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createOpenAIResponsesCompatibilityFetch } from "./responses-repair.ts";

/**
 * The default type carries a charset, so JSON has to be recognised with a parameter behind it.
 */
async function repair(body: string, contentType = "application/json; charset=utf-8") {
  const headers = { "content-type": contentType, "content-length": String(body.length) };
  const fetch = createOpenAIResponsesCompatibilityFetch(
    async () => new Response(body, { headers }),
  );
  const reply = await fetch("http://vendor.example/v1/responses");
  return { text: await reply.text(), length: reply.headers.get("content-length") ?? undefined };
}

test("messages get the ids and texts the annotation lists that are missing", async () => {
  const reasoning = { type: "reasoning" };
  const body = (message: object, part: object) =>
    JSON.stringify({
      id: "r1",
      output: [
        reasoning,
        { type: "message", content: [{ type: "output_text", ...part }], ...message },
      ],
    });
  const { text, length } = await repair(body({}, { text: "Hi" }));
  const whole = body({ id: "r1-message-1" }, { text: "Hi", annotations: [] });
  assert.deepEqual(JSON.parse(text), JSON.parse(whole));
  // The filled-in text is longer than the one received, so the old length must not survive.
  assert.equal(length, undefined);

  // A complete body, broken JSON and an output that is no list each keep their exact text and
  // length.
  for (const untouched of [whole, "{ broken", '{"output": "text"}']) {
    assert.deepEqual(await repair(untouched), {
      text: untouched,
      length: String(untouched.length),
    });
  }
  // The same incomplete message inside an event stream has to stay as it is.
  const events = `data: ${body({}, { text: "Hi" })}\n\n`;
  assert.equal((await repair(events, "text/event-stream")).text, events);
});
