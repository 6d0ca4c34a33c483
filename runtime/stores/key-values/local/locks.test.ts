/*
 * Checks acquireLocalKVPathLock with real files and processes: when a waiter may take over a lock,
 * how waiters of one process queue, and whether a release works when no file can be opened. Every
 * test gets a new folder and a lock path in it. Some write the lock file by hand, with a chosen
 * owner and age, and ask isTaken whether a waiter gets past it. Others let a child process hold
 * the lock.
 */
import assert from "node:assert/strict";
import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, readdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { afterEach, beforeEach, test } from "node:test";
import { setTimeout as sleep } from "node:timers/promises";

import { acquireLocalKVPathLock } from "./locks.ts";

let directory: string;
let lockPath: string;

beforeEach(() => {
  directory = mkdtempSync(path.join(tmpdir(), "orvanta-lock-"));
  lockPath = path.join(directory, "lock");
});

afterEach(() => rmSync(directory, { recursive: true }));

/** Whether a waiter gets the lock although its owner hasn't given it back. */
async function isTaken(): Promise<boolean> {
  const acquired = acquireLocalKVPathLock(lockPath);
  // The waiter judges the lock about every 10 ms, so 40 ms give it several attempts. If it still
  // waits, removing the file lets it finish, for it would otherwise go on for up to 30 seconds.
  const isTakenAtOnce = await Promise.race([acquired.then(() => true), sleep(40, false)]);
  if (!isTakenAtOnce) rmSync(lockPath);
  (await acquired)();
  assert.deepEqual(readdirSync(directory), []);
  return isTakenAtOnce;
}

test("a lock that was left behind is taken over, one that may be held is not", async () => {
  // spawnSync returns after the child has ended, so this is the id of a finished process.
  const gone = spawnSync(process.execPath, ["-e", "0"]).pid;
  // Without processIdSpace the age counts first. The limit is 120 seconds, so at 60 the lock stays
  // whoever owns it, and at 121 the owner's id decides.
  const record = (pid: number) =>
    JSON.stringify({ token: "t", pid, createdAt: new Date().toISOString() });
  const cases: [what: string, content: string, ageInSeconds: number, isTaken: boolean][] = [
    ["of a process that is gone", record(gone), 121, true],
    ["of a process that may be gone", record(gone), 60, false],
    ["of a process that lives", record(process.ppid), 121, false],
    ["without an owner", "", 121, true],
    // In a container every process has the same small id.
    ["of an earlier process with this one's id", record(process.pid), 121, true],
  ];
  for (const [what, content, ageInSeconds, expected] of cases) {
    writeFileSync(lockPath, content);
    // utimesSync takes seconds. The age is judged by this time and not by createdAt, which is
    // fresh.
    const modifiedAt = Date.now() / 1000 - ageInSeconds;
    utimesSync(lockPath, modifiedAt, modifiedAt);
    assert.equal(await isTaken(), expected, what);
  }
});

test(
  "a lock is free although another process has got its owner's id",
  { skip: process.platform !== "linux" },
  async () => {
    const release = await acquireLocalKVPathLock(lockPath);
    const record = JSON.parse(readFileSync(lockPath, "utf8")) as object;
    release();
    // The parent lives and has the same id space, but its start differs from the recorded one. So
    // the lock counts as abandoned whatever its age.
    writeFileSync(lockPath, JSON.stringify({ ...record, token: "t", pid: process.ppid }));
    assert.equal(await isTaken(), true);
  },
);

test("hundreds who wait in one process leave it free to work, and get the lock in turn", async () => {
  const release = await acquireLocalKVPathLock(lockPath);
  const served: number[] = [];
  // The callbacks run in order up to their first await, so the waiters line up as 0 to 299, and
  // served must come out the same.
  const waiters = Array.from({ length: 300 }, async (_, number) => {
    const releaseNext = await acquireLocalKVPathLock(lockPath);
    served.push(number);
    releaseNext();
  });
  await sleep(50);
  const busyMs = await measureWork(200);
  release();
  await Promise.all(waiters);
  assert.ok(busyMs < 100, `busy for ${busyMs} of 200 ms`);
  assert.deepEqual(served, [...served.keys()]);
});

/** The processor's own time: what other programs take of a busy machine doesn't count. */
async function measureWork(durationMs: number): Promise<number> {
  const start = process.cpuUsage();
  await sleep(durationMs);
  const { user, system } = process.cpuUsage(start);
  return (user + system) / 1000;
}

test("the lock of a killed process is free at once", async () => {
  // Code passed with -e doesn't lie beside this test, so it imports the module by its resolved
  // URL.
  const program = `
    import { acquireLocalKVPathLock } from ${JSON.stringify(import.meta.resolve("./locks.ts"))};
    await acquireLocalKVPathLock(process.argv[1]);
    process.stdout.write("held");
    setInterval(() => {}, 1000);`;
  const owner = spawn(process.execPath, ["--input-type=module", "-e", program, lockPath], {
    stdio: ["ignore", "pipe", "inherit"],
  });
  await once(owner.stdout, "data");
  const acquired = acquireLocalKVPathLock(lockPath);
  assert.equal(await Promise.race([acquired, sleep(40, "waits")]), "waits");
  owner.kill("SIGKILL");
  // Five seconds are far below the two minutes after which age counts, so getting the lock shows
  // that the owner's death was enough.
  const release = await Promise.race([acquired, sleep(5000, undefined, { ref: false })]);
  assert.ok(release, "still locked");
  release();
});

test(
  "a lock is given back although no file can be opened any more",
  { skip: process.platform === "win32" },
  () => {
    const program = `
      import { existsSync, openSync } from "node:fs";
      import { acquireLocalKVPathLock } from ${JSON.stringify(import.meta.resolve("./locks.ts"))};
      const release = await acquireLocalKVPathLock(process.argv[1]);
      try { for (;;) openSync("/dev/null"); } catch {}
      release();
      process.stdout.write(String(existsSync(process.argv[1])));`;
    // The shell lowers its limit of open files and then becomes Node, which keeps that limit. The
    // arguments after the command arrive as $0, $1 and $2.
    const command = `ulimit -n 64; exec "$0" --input-type=module -e "$1" "$2"`;
    const args = ["-c", command, process.execPath, program, lockPath];
    assert.equal(spawnSync("sh", args, { encoding: "utf8" }).stdout, "false");
  },
);
