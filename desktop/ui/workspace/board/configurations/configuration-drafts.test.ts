/*
 * Checks how drafts are delayed, chained, retried and dropped, using a mocked setTimeout and save
 * functions that the tests control. The first test ends each save by hand to observe what happens
 * while one is running. The second lets saves fail or succeed by a flag and looks at the stored
 * values.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { ConfigurationDrafts } from "./configuration-drafts.ts";

/**
 * setImmediate is not mocked, so this lets the pending promise callbacks run while the mocked
 * clock stands still.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve));

test("a burst of changes is one save, and so is all that changes while it lasts", async (t) => {
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const drafts = new ConfigurationDrafts();
  const saves: [id: string, size: string, end: (error?: Error) => void][] = [];
  const save = (id: string, { size }: Record<string, string>) =>
    new Promise<void>((resolve, reject) => {
      saves.push([id, size!, (error) => (error ? reject(error) : resolve())]);
    });
  const edit = (size: string) => drafts.edit("a", { size }, save);
  const begun = () => saves.map(([id, size]) => id + size);

  edit("1");
  t.mock.timers.tick(200);
  edit("2");
  // The edit at 200 ms restarted the delay, so the save is due at 500 ms: nothing has begun at
  // 499, and the next tick starts it.
  t.mock.timers.tick(299);
  await settle();
  assert.deepEqual(begun(), []);
  t.mock.timers.tick(1);
  await settle();
  edit("3");
  // Queues "3" behind the running save of "2". Once "4" is typed, "3" is no longer the newest and
  // is skipped, so "a3" never appears among the saves.
  const isStored = drafts.flush();
  edit("4");
  t.mock.timers.tick(300);
  await settle();
  assert.deepEqual(begun(), ["a2"]);
  saves[0]![2](new Error("The disk is full."));
  await settle();
  // The newer change is still under way, and holds what the failed one held.
  assert.deepEqual([begun(), drafts.store.getState().status], [["a2", "a4"], "saving"]);
  saves[1]![2](new Error("The disk is full."));
  assert.equal(await isStored, false);
  const { status, error, edited } = drafts.store.getState();
  assert.deepEqual(
    [status, error, edited.get("a")],
    ["failed", "The disk is full.", { size: "4" }],
  );

  // The failed draft was put back, so a flush repeats it without a new edit.
  const isStoredAtLast = drafts.flush();
  await settle();
  assert.deepEqual(begun(), ["a2", "a4", "a4"]);
  saves[2]![2]();
  assert.equal(await isStoredAtLast, true);
  assert.deepEqual(drafts.store.getState(), { edited: new Map(), status: "saved" });
});

test("what could not be saved waits for the next save, or until its configuration is gone", async (t) => {
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const drafts = new ConfigurationDrafts();
  const stored: Record<string, object> = { a: { size: "0", colour: "red" }, b: { size: "0" } };
  let isFull = true;
  const save = async (id: string, changes: object) => {
    if (isFull) throw new Error("The disk is full.");
    stored[id] = { ...stored[id], ...changes };
  };
  drafts.edit("a", { size: "1" }, save);
  assert.equal(await drafts.flush(), false);
  isFull = false;
  // Somebody else has chosen another colour.
  stored["a"] = { size: "0", colour: "blue" };
  // Saving "b" also retries "a". That draft holds just the size, so the blue chosen meanwhile
  // survives.
  drafts.edit("b", { size: "2" }, save);
  t.mock.timers.tick(300);
  await settle();
  assert.deepEqual(stored, { a: { size: "1", colour: "blue" }, b: { size: "2" } });
  assert.equal(drafts.store.getState().status, "saved");

  isFull = true;
  drafts.edit("a", { size: "3" }, save);
  assert.equal(await drafts.flush(), false);
  drafts.forgetUnlisted([{ id: "b" }]);
  assert.equal(await drafts.flush(), true);
});
