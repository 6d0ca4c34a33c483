/*
 * Checks both renames against a target that another process holds open for a moment, and against a
 * folder in the way. The first must succeed in the end, the second must fail without the long
 * wait.
 */
import assert from "node:assert/strict";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { test } from "node:test";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { renamePath, renamePathSync } from "./index.ts";

/**
 * With `-e` the first extra argument is `argv[1]`. The file is let go after 300 ms, within the
 * first five pauses, which add up to 380 ms.
 */
const HOLD = `
  require("node:fs").openSync(process.argv[1]);
  process.stdout.write("held");
  setTimeout(() => process.exit(), 300);`;

test("a file takes the place of one that somebody holds for a moment", async (t) => {
  const folder = createTemporaryFolder(t);
  const file = path.join(folder, "file");
  writeFileSync(file, "0");
  for (const [index, rename] of [renamePath, renamePathSync].entries()) {
    const holder = spawn(process.execPath, ["-e", HOLD, file]);
    // Renaming before this output could come too early to meet the open file.
    await once(holder.stdout, "data");
    const next = path.join(folder, `next-${index}`);
    writeFileSync(next, next);
    await rename(next, file);
    assert.equal(readFileSync(file, "utf8"), next);
  }
});

test("a folder that stands in the way is told at once", async (t) => {
  const folder = createTemporaryFolder(t, { "old/file": "", "next/file": "" });
  const [next, old] = [path.join(folder, "next"), path.join(folder, "old")];
  const startedAt = performance.now();
  await assert.rejects(renamePath(next, old));
  assert.throws(() => renamePathSync(next, old));
  // All pauses together take 3180 ms, so even one call that used them up would break this limit.
  assert.ok(performance.now() - startedAt < 1000);
  // Not being recursive, this fails if the source folder was moved away.
  mkdirSync(path.join(next, "is still there"));
});
