/*
 * Settles the saves by hand to see who waits for which. The steps build on one another: at first
 * no save has ended, then that of the left work fails, and at last the other one succeeds.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { setImmediate as settle } from "node:timers/promises";
import { finishLateSaves, registerUnsavedWork, untilLeftWorkIsSaved } from "./index.ts";

test("what is left is waited for until it is saved or has failed to, by the next of its kind and by the window", async () => {
  class Page {}
  const lastSave = Promise.withResolvers<void>();
  const staying = Promise.withResolvers<void>();
  const done: string[] = [];
  const tell = (name: string) => () => void done.push(name);
  const leave = registerUnsavedWork({ save: () => lastSave.promise, kind: Page });
  // Never left, so that it has no last save: the next page doesn't wait for it, but the window
  // does.
  registerUnsavedWork({ save: () => staying.promise, kind: Page });
  void leave().then(tell("left"));
  void untilLeftWorkIsSaved(Page).then(tell("next page"));
  void untilLeftWorkIsSaved(class Other {}).then(tell("another kind"));
  void finishLateSaves().then(tell("window"));
  await settle();
  assert.deepEqual(done, ["another kind"]);

  lastSave.reject(new Error("The disk is full."));
  await settle();
  assert.deepEqual(done.sort(), ["another kind", "left", "next page"]);
  staying.resolve();
  await settle();
  assert.equal(done.at(-1), "window");
});
