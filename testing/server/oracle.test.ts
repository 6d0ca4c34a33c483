/*
 * Runs the oracle example twice side by side against one test server, with the server's own
 * environment and with vendor variables that hold an arbitrary key, and expects the same door,
 * some saying and a token bill from both.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { example, orvanta } from "../../cli/orvanta-process.testing.ts";
import { startServer } from "./index.ts";

test("the oracle answers without a key of one's own", async () => {
  // The server is disposed of when the test ends, also after a failed assertion.
  await using server = await startServer();
  const vendor = {
    LLM_TYPE: "claude",
    LLM_API_KEY: "any",
    LLM_BASE_URL: `${server.url}/anthropic/v1`,
  };
  const runs = [server.env, vendor].map((env) => orvanta(["run", example("oracle")], { env }));
  for (const { stdout } of await Promise.all(runs)) {
    const [door, saying, bill] = stdout.split("\n");
    assert.equal(door, "The door of weather opens.");
    assert.ok(saying);
    assert.match(bill!, /^\(You brought \d+ tokens and take \d+ home\.\)$/);
  }
});
