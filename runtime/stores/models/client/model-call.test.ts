/*
 * Checks which waiting time postModelCall reads from a refusal. A fake fetch answers each case
 * with status 429, and the error must carry the expected milliseconds, or undefined where nothing
 * readable is said.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { postModelCall } from "./model-call.ts";

test("a vendor may name the time to wait in its headers or in words", async (t) => {
  // The clock stands still because a date is measured against now: 12:00:20 gives 20,000, and
  // 11:00, already past, gives 0.
  t.mock.timers.enable({ apis: ["Date"], now: Date.parse("2030-01-01T12:00:00Z") });
  // Headers win over words, so "2" beats 38.6s. Units add up: 1m2.5s is 60,000 + 2,500.
  const cases: [headers: Record<string, string>, retryAfterMs?: number, message?: string][] = [
    [{ "retry-after": "1.5" }, 1500],
    [{ "retry-after": "2", "retry-after-ms": "1700" }, 1700],
    [{ "retry-after": "Tue, 01 Jan 2030 12:00:20 GMT" }, 20_000],
    [{ "retry-after": "Tue, 01 Jan 2030 11:00:00 GMT" }, 0],
    [{ "retry-after": "soon", "retry-after-ms": "" }, undefined, "Try again in 5 colours."],
    [{ "retry-after": "2" }, 2000, "Please retry in 38.6s."],
    [{}, 38_600, "Quota exceeded, limit: 5\nPlease retry in 38.6s. See page 7."],
    [{}, 62_500, "Please try again in 1m2.5s."],
    [{}, 120, "Try again in 120ms."],
    [{}, 20_000, "Please retry after 20 seconds."],
  ];
  for (const [headers, retryAfterMs, message] of cases) {
    const call = {
      url: "https://vendor.example",
      apiKey: "any",
      headers: {},
      body: {},
      maxRetries: 0,
      fetch: async () => Response.json({ message }, { status: 429, headers }),
    };
    await assert.rejects(postModelCall(call), { name: "ModelCallError", retryAfterMs });
  }
});
