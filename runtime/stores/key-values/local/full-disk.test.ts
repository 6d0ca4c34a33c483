/*
 * Checks that a local store stays readable and consistent when the disk runs out of room in the
 * middle of a locked write of two values. A replaced `writeFileSync` plays the full disk: it
 * starts to fail at a chosen path and goes on failing until the `using` block ends. Inside the
 * block reads, listings and refused writes are tried, and after it the store must work as before.
 */
import assert from "node:assert/strict";
import fs from "node:fs";
import { syncBuiltinESMExports } from "node:module";
import { test, type TestContext } from "node:test";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import {
  createLocalWorkflowPersistentValueContext,
  getLocalWorkflowKVEntry,
  listLocalWorkflowKVEntries,
} from "../index.ts";

/** From the first write on whose path holds this text, there is no more room. */
function fillDiskAt(context: TestContext, text: string): Disposable {
  const failure = Object.assign(new Error("ENOSPC: no space left on device"), { code: "ENOSPC" });
  // Taken before the mock is in place, so that calling it writes for real instead of calling the
  // mock again.
  const { writeFileSync } = fs;
  let isFull = false;
  const write = context.mock.method(
    fs,
    "writeFileSync",
    (...args: Parameters<typeof writeFileSync>) => {
      // Once full, the disk stays full, also for paths without the text.
      isFull ||= String(args[0]).includes(text);
      if (isFull) throw failure;
      writeFileSync(...args);
    },
  );
  // Modules that import `writeFileSync` by name see the replacement only after this call, and the
  // original only after the one on disposal.
  syncBuiltinESMExports();
  return {
    [Symbol.dispose]() {
      write.mock.restore();
      syncBuiltinESMExports();
    },
  };
}

test("on a full disk everything can be read, also what was just being written", async (context) => {
  const rootDir = createTemporaryFolder(context);
  const kv = createLocalWorkflowPersistentValueContext({ rootDir, workflowName: "counting" });
  const write = (value: number) =>
    kv.withLock!(async () => {
      await kv.setValue("left", value);
      await kv.setValue("right", value);
    });
  const read = async () => [await kv.getValue("left"), await kv.getValue("right")];
  await write(1);
  {
    // File names hold the key in base64url, here cmlnaHQ, so "left" is still written and "right"
    // is not.
    using _ = fillDiskAt(context, Buffer.from("right").toString("base64url"));
    const isRefused = { code: "ENOSPC" };
    await assert.rejects(write(2), isRefused);
    // The write was refused, yet both values are new: a reader must not get 2 beside 1.
    assert.deepEqual(await read(), [2, 2]);
    assert.deepEqual(await kv.withReadLock!(read), [2, 2]);
    assert.equal((await listLocalWorkflowKVEntries({ rootDir })).total, 2);
    const left = await getLocalWorkflowKVEntry({ rootDir, scope: "global", key: "left" });
    assert.equal(left?.value, 2);

    await assert.rejects(kv.setValue("left", 3), isRefused);
    await assert.rejects(
      kv.withReadLock!(() => kv.setValue("left", 3)),
      isRefused,
    );
    // The count shows that an ENOSPC error from the caller's own action doesn't make the store run
    // that action again.
    let times = 0;
    const fail = () => {
      times += 1;
      fs.writeFileSync(`${rootDir}/export`, "");
    };
    await assert.rejects(kv.withReadLock!(fail), isRefused);
    assert.equal(times, 1);
  }
  assert.deepEqual(await read(), [2, 2]);
  await write(3);
  assert.deepEqual(await read(), [3, 3]);
});
