/*
 * Runs the renewal of a preview address on a mocked clock that starts at zero, and notes the
 * second of each attempt and how each failure is reported.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { scheduleKanbanPreviewCapabilityRefresh } from "./preview-renewal.ts";

test("an address is renewed a minute before its end, and a failure shows only after it", async (t) => {
  t.mock.timers.enable({ apis: ["setTimeout", "Date"] });
  const told: string[] = [];
  const start = (expiresInMs: number, failures = 0) =>
    scheduleKanbanPreviewCapabilityRefresh({
      expiresAt: new Date(Date.now() + expiresInMs).toISOString(),
      async refresh() {
        told.push(`renew ${Date.now() / 1000}`);
        // With 3 failures the first three attempts throw and the fourth succeeds.
        if (failures-- > 0) throw new Error("Nobody answers.");
      },
      onFailure: ({ expired }) => told.push(expired ? "expired" : "not yet"),
    });
  /** Second by second: each failure sets the next timer a moment later. */
  const pass = async (seconds: number) => {
    for (; seconds > 0; seconds -= 1) {
      t.mock.timers.tick(1000);
      await new Promise((resolve) => setImmediate(resolve));
    }
  };

  start(600_000);
  await pass(600);
  assert.deepEqual(told.splice(0), ["renew 540"]);

  // The address ends at 630, less than the lead of 60 seconds away, so the first attempt comes at
  // once. Retries follow every 15 seconds: 601 and 616 fail before the end, 631 after it.
  start(30_000, 3);
  await pass(60);
  const expected = ["renew 601", "not yet", "renew 616", "not yet", "renew 631", "expired"];
  assert.deepEqual(told.splice(0), [...expected, "renew 646"]);

  start(30_000)();
  await pass(60);
  assert.deepEqual(told, []);
});
