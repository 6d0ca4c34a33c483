/*
 * Starts several writer processes on one folder, kills them at random moments and starts new ones,
 * while listing the entries in between. Writers report progress as letters on stdout, and these
 * tallies are later compared with the stored values. At the end the stored counts must fit the
 * reports, paired values must be equal, and the listing must stay the same after its derived files
 * are deleted and built again.
 */
import assert from "node:assert/strict";
import { spawn } from "node:child_process";
import type { ChildProcess } from "node:child_process";
import { once } from "node:events";
import { globSync, mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { test } from "node:test";
import { setTimeout as sleep } from "node:timers/promises";

import {
  createLocalWorkflowKVStore,
  createWorkflowKVContext,
  listLocalWorkflowKVEntries,
} from "../index.ts";
import type { LocalWorkflowKVEntrySummary } from "../index.ts";

/** Two show a plain fault. After a change to locks, transactions or the index give it minutes. */
const SECONDS = Number(process.env.ORVANTA_CRASH_TEST_SECONDS ?? 2);
const WRITERS = 6;
const WRITER_PROGRAM = path.join(import.meta.dirname, "fixtures/writer.ts");

test("processes that are killed at any moment lose nothing and hold up nobody", async (t) => {
  const rootDir = mkdtempSync(path.join(tmpdir(), "orvanta-crash-"));
  const kv = createWorkflowKVContext({
    store: createLocalWorkflowKVStore({ rootDir }),
    workflowName: "counting",
  });
  // Counts the letters "c" and "t" that writers print; they are later held against "count" and
  // against "left" and "right".
  const reported = { c: 0, t: 0 };
  const failures: string[] = [];
  const writers: ChildProcess[] = [];
  let kills = 0;
  t.after(async () => {
    while (writers.length > 0) await killWriter();
    rmSync(rootDir, { recursive: true });
  });

  const startWriter = () => {
    const writer = spawn(process.execPath, [WRITER_PROGRAM, rootDir, String(kills)]);
    writers.push(writer);
    writer.stderr.on("data", (text) => failures.push(String(text)));
    writer.stdout.on("data", (text) => {
      for (const letter of String(text) as Iterable<"c" | "t">) reported[letter] += 1;
    });
  };
  const killWriter = async () => {
    // Taken off the list before anything is awaited, so no writer is picked twice.
    const [writer] = writers.splice(Math.floor(Math.random() * writers.length), 1);
    kills += 1;
    writer!.kill("SIGKILL");
    // Unlike "exit", "close" waits for the output streams to end, so each letter the writer
    // managed to send is counted.
    await once(writer!, "close");
  };

  while (writers.length < WRITERS) startWriter();
  // Killing starts only after the writers have reported work, not while they are still loading.
  while (reported.t < WRITERS) await sleep(10);
  for (const end = Date.now() + SECONDS * 1000; Date.now() < end;) {
    await sleep(Math.random() * 100);
    await killWriter();
    startWriter();

    // Taken before the listing starts. Counts reported during it may be missing from the page, but
    // these may not.
    const before = reported.c;
    const page = await listLocalWorkflowKVEntries({ rootDir, scope: "workflow" });
    const shown = Number(page.items[0]?.valuePreview);
    if (shown < before) failures.push(`A listing shows ${shown} after ${before} counts.`);
  }
  while (writers.length > 0) await killWriter();

  assert.deepEqual(failures, []);
  // What a process did last, it may not have reported.
  const count = Number(await kv.workflow.getValue("count"));
  // Each kill may hide one count that was stored but not reported. With 100 reported and 8 kills,
  // 100 to 108 is right: less means a lost write, more means one that was counted twice.
  assert.ok(count >= reported.c && count <= reported.c + kills, `${count} of ${reported.c}`);
  const [left, right] = [Number(await kv.getValue("left")), Number(await kv.getValue("right"))];
  // A pair that was only half written would show here as a difference.
  assert.equal(left, right);
  assert.ok(left >= reported.t && left <= reported.t + kills, `${left} of ${reported.t}`);

  const listed = await listAll(rootDir);
  // Removes the index folder and the meta files but not the values, so the second listing has to
  // be derived from the entries alone.
  for (const derived of globSync(`${rootDir}/{.inspection,**/*.meta.json}`)) {
    rmSync(derived, { recursive: true });
  }
  assert.deepEqual(listed, await listAll(rootDir), "the index differs from the entries");
});

/**
 * Follows the cursor page by page, 100 entries at a time, until a page comes without one.
 */
async function listAll(rootDir: string): Promise<LocalWorkflowKVEntrySummary[]> {
  const entries: LocalWorkflowKVEntrySummary[] = [];
  let cursor: string | undefined;
  do {
    const page = await listLocalWorkflowKVEntries({ rootDir, pageSize: 100, cursor });
    entries.push(...page.items);
    cursor = page.nextCursor;
  } while (cursor);
  return entries;
}
