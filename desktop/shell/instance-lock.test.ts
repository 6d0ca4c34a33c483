/*
 * Starts child processes that claim one shared folder, because the lock is the operating system's
 * and only a real process can be killed while it holds one. Each child prints a word per event,
 * and the first test judges by those lines. The second test claims twice within this process,
 * under a mocked clock.
 */
import assert from "node:assert/strict";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { after, test } from "node:test";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { claimInstance, readOwnedSince } from "./instance-lock.ts";

const folder = createTemporaryFolder({ after });

const program = `
import { createDesktopShell } from ${JSON.stringify(import.meta.resolve("./index.ts"))};
const shell = createDesktopShell({ name: "orvanta" });
shell.on("second-instance", () => console.log("called"));
shell.beforeQuit(async () => {
  console.log("ending");
  await new Promise((resolve) => setTimeout(resolve, 1000));
});
const isOwner = await shell.claimInstance(${JSON.stringify(folder)});
console.log(isOwner ? "owner" : "second");
if (isOwner) process.stdin.once("data", () => shell.quit());
else process.exit();
`;

function start() {
  const child = spawn(process.execPath, ["--input-type=module", "-e", program], {
    stdio: ["pipe", "pipe", "inherit"],
  });
  after(() => child.kill());
  const lines: string[] = [];
  child.stdout
    .setEncoding("utf8")
    .on("data", (text: string) => lines.push(...text.trim().split("\n")));
  return { child, lines };
}

test("of several starts at once one stays, hears the others, and gives way when it ends or is killed", async () => {
  const starts = Array.from({ length: 4 }, start);
  // The exits win this race only if all four processes end, and then give an array instead of
  // undefined.
  const seconds = await Promise.race([
    Promise.all(starts.map(({ child }) => once(child, "exit"))),
    new Promise<void>((resolve) => {
      // Seven lines are four answers of "owner" or "second" and three times "called".
      const timer = setInterval(() => {
        // One line from each of them, and one for each call that the owner has heard, in any order.
        if (starts.flatMap(({ lines }) => lines).length < 7) return;
        clearInterval(timer);
        resolve();
      }, 50);
    }),
  ]);
  assert.equal(seconds, undefined, "one of them stays");
  const owner = starts.find(({ lines }) => lines.includes("owner"))!;
  assert.equal(starts.filter(({ lines }) => lines.includes("second")).length, 3);

  owner.child.kill("SIGKILL");
  await once(owner.child, "exit");
  // The killed owner couldn't remove its journal, so its time is still there to read, but only
  // until the next owner writes a new one.
  const formerSince = readOwnedSince(folder)!;
  const next = start();
  await once(next.child.stdout, "data");
  assert.deepEqual(next.lines, ["owner"]);
  assert.ok(readOwnedSince(folder)! > formerSince);

  // Any input makes the owner quit. It stops listening at once but keeps the lock for the second
  // that `beforeQuit` takes, so the last start gets no answer and tries again until the lock is
  // free.
  next.child.stdin.write("quit");
  await once(next.child.stdout, "data");
  const last = start();
  await once(last.child.stdout, "data");
  assert.deepEqual(next.lines, ["owner", "ending"], "it lets the last one wait for its end");
  assert.deepEqual(last.lines, ["owner"]);
  last.child.kill();
});

test("a start says so where the one before it doesn't end", async (t) => {
  const userData = createTemporaryFolder({ after });
  const former = (await claimInstance(userData, () => {}))!;
  former.stopListening();
  t.mock.timers.enable({ apis: ["Date", "setTimeout"] });
  let message: unknown;
  claimInstance(userData, () => {}).catch((error: Error) => (message = error.message));
  // `setImmediate` isn't mocked and lets real socket events through between the ticks. At 100 ms a
  // tick, the 15 seconds of patience pass in about 150 rounds.
  while (message === undefined) {
    await new Promise(setImmediate);
    t.mock.timers.tick(100);
  }
  former.release();
  assert.match(String(message), /^Another Orvanta still works in ".+" and doesn't answer\./);
});
