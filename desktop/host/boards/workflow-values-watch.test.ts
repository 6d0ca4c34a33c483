/*
 * Runs the watch against real temporary folders and counts its calls of onChange. The first test
 * checks which files count as a change and that the watch survives the loss of its folder; the
 * second checks that steady writing cannot hold back the news.
 */
import assert from "node:assert/strict";
import { mkdirSync, rmSync, writeFileSync } from "node:fs";
import path from "node:path";
import { after, test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { WorkflowValuesWatch } from "./workflow-values-watch.ts";

test("new values are told, and nothing else that a store writes, also after the folder was removed", async () => {
  const folder = path.join(createTemporaryFolder({ after }), "workflow");
  let changeCount = 0;
  const watch = new WorkflowValuesWatch({
    findFolder: async () => folder,
    onChange: () => (changeCount += 1),
  });
  after(() => watch.close());
  // In one go: on a busy machine, pauses between them would make them several changes.
  const write = (...names: string[]) => {
    mkdirSync(path.join(folder, "a"), { recursive: true });
    for (const name of names) writeFileSync(path.join(folder, "a", name), "{}");
  };
  // The further 500 ms give a surplus call time to arrive, so the count is checked from above as
  // well as from below.
  const untilTold = async (count: number) => {
    while (changeCount < count) await pause(10);
    await pause(500);
    assert.equal(changeCount, count);
  };

  // Neither the folder nor anything in it needs to be there.
  await watch.ready;
  write("one.json", "one.meta.json", "two.json");
  await untilTold(1);
  write("one.meta.json", "one.json.lock", "one.json.tmp");
  await untilTold(1);
  rmSync(folder, { recursive: true });
  // This call comes from the recovery: the folder is made again after the first delay of 250 ms,
  // and then a change is told in case one was missed.
  await untilTold(2);
  write("three.json");
  await untilTold(3);
});

test("a workflow that stores values without a pause is heard of meanwhile", async () => {
  const folder = path.join(createTemporaryFolder({ after }), "workflow");
  let isTold = false;
  const watch = new WorkflowValuesWatch({
    findFolder: async () => folder,
    onChange: () => (isTold = true),
  });
  after(() => watch.close());
  await watch.ready;
  // The pause of 60 ms is meant to keep one burst going. LONGEST_WAIT_MS of 3000 is about 50
  // rounds; if nothing were told, the loop would not end.
  for (let count = 0; !isTold; count += 1) {
    writeFileSync(path.join(folder, "count.json"), "x".repeat(count));
    await pause(60);
  }
});
