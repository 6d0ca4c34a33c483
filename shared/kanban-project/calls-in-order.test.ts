/*
 * Checks when calls about the same value or document are begun, and which of them are dropped for
 * a later one. A fake carrier notes each call as it begins and leaves it open until the test
 * answers it, and time passes only when the test moves the mocked clock.
 */
import assert from "node:assert/strict";
import { test, type TestContext } from "node:test";
import { setImmediate as settle } from "node:timers/promises";
import { KanbanCallsInOrder, parseKanbanBridgeCall } from "./index.ts";

/** What is begun, in its order. Each waits until the test answers it. */
function createCalls(t: TestContext) {
  // Only `setTimeout` is mocked. `setImmediate` stays real, because `listBegun` needs it to let
  // waiting promise steps run before it looks.
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const begun: { input: object; resolve(answer: unknown): void; reject(error: Error): void }[] = [];
  const calls = new KanbanCallsInOrder(({ input }) => {
    const answer = Promise.withResolvers<unknown>();
    begun.push({ input, ...answer });
    return answer.promise;
  });
  const ask = (operation: string, input: object) =>
    calls.carryOut(parseKanbanBridgeCall({ requestId: "1", operation, input }), "board");
  const set = (key: string, value: unknown) => ask("kv.setValue", { key, value });
  const listBegun = async () => {
    await settle();
    return begun.map(({ input }) => Object.values(input).join(" "));
  };
  return { calls, ask, set, begun, listBegun };
}

test("of several changes the last one stays, and those that it replaces are not made", async (t) => {
  const { ask, set, begun, listBegun } = createCalls(t);
  const first = set("a", 1);
  // Both wait for the first. As 2 has not begun when 3 comes, 3 takes its place, and both callers
  // get the one answer.
  const saves = [set("a", 2), set("a", 3)];
  const read = ask("kv.getValue", { key: "a" });
  void set("b", 1);
  assert.deepEqual(await listBegun(), ["a 1", "b 1"]);
  // A failed change ends the wait as a successful one does; only its own caller hears of the
  // failure.
  begun[0]!.reject(new Error("The disk is full."));
  await assert.rejects(first);
  assert.deepEqual(await listBegun(), ["a 1", "b 1", "a 3"]);
  begun[2]!.resolve("saved");
  assert.deepEqual(await Promise.all(saves), ["saved", "saved"]);
  assert.equal((await listBegun()).at(-1), "a");
  begun[3]!.resolve(3);
  assert.equal(await read, 3);
});

test("every change is made of which something would be left", async (t) => {
  const { ask, begun, listBegun } = createCalls(t);
  const documentId = "tea";
  void ask("knowledge.createDocument", { id: documentId, title: "Tea", markdown: "" });
  void ask("knowledge.editDocument", { documentId, title: "Green" });
  void ask("knowledge.editDocument", { documentId, markdown: "Hot" });
  void ask("knowledge.editDocument", { documentId, title: "Black", markdown: "Cold" });
  void ask("knowledge.deleteDocument", { documentId });
  // Each answer may let another call begin, so the list is read anew in every round.
  for (let count = 0; count < (await listBegun()).length; count += 1) begun[count]!.resolve({});
  // "Hot" is gone, since the last edit sets its markdown again. "Green" is still made: the edit
  // right after it had no title, and a new change is compared only with the one before it.
  assert.deepEqual(await listBegun(), ["tea Tea ", "tea Green", "tea Black Cold", "tea"]);
});

test("nothing waits longer than the page does, or than the window is there", async (t) => {
  const { calls, set, listBegun } = createCalls(t);
  void set("a", 1);
  t.mock.timers.tick(10_000);
  void set("a", 2);
  assert.deepEqual(await listBegun(), ["a 1"]);
  // Now 15 seconds have passed since the first call, so it holds up the second no longer, though
  // it is still unanswered.
  t.mock.timers.tick(5000);
  assert.deepEqual(await listBegun(), ["a 1", "a 2"]);
  // The time of the second runs from when it was asked, at 10 seconds, so this one would wait
  // until 25 without `hurry`.
  void set("a", 3);
  assert.deepEqual(await listBegun(), ["a 1", "a 2"]);
  calls.hurry();
  assert.deepEqual(await listBegun(), ["a 1", "a 2", "a 3"]);
});
