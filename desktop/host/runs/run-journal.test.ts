/*
 * Writes a journal past a tiny length limit, then reads it back from its folder as a restarted
 * host would.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { listLeftRunJournals, readLeftRunJournal, RunJournal } from "./run-journal.ts";

test("a journal that has become long begins anew, and loses nothing", async (t) => {
  const folder = createTemporaryFolder(t);
  const journal = new RunJournal(folder, { steps: 0 });
  for (let step = 1; step <= 10; step += 1) {
    // The new head is written before the record, so it counts only the steps before it: after
    // steps 1 and 2 the length is 34, and step 3 starts a file with `steps: 2`.
    journal.add([{ step }], () => ({ steps: step - 1 }), 30);
  }
  const [file, ...others] = await listLeftRunJournals(folder);
  assert.deepEqual(others, []);
  const records: Record<string, unknown>[] = [];
  for await (const record of readLeftRunJournal(file!)) records.push(record);
  const [{ steps }, ...later] = records as [{ steps: number }, ...object[]];
  assert.ok(later.length < 5);
  assert.deepEqual(
    later,
    later.map((_, index) => ({ step: steps + 1 + index })),
  );
  assert.deepEqual(later.at(-1), { step: 10 });
});
