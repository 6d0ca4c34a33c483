import assert from "node:assert/strict";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { after, test } from "node:test";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { readOwnedSince } from "./instance-lock.ts";

const folder = createTemporaryFolder({ after });

const program = `
import { claimInstance } from ${JSON.stringify(import.meta.resolve("./instance-lock.ts"))};
const lock = await claimInstance(${JSON.stringify(folder)}, () => console.log("called"));
console.log(lock ? "owner" : "second");
if (lock) setInterval(() => {}, 1000);
`;

function start() {
  const child = spawn(process.execPath, ["--input-type=module", "-e", program], {
    stdio: ["ignore", "pipe", "inherit"],
  });
  after(() => child.kill());
  const lines: string[] = [];
  child.stdout
    .setEncoding("utf8")
    .on("data", (text: string) => lines.push(...text.trim().split("\n")));
  return { child, lines };
}

test("of several starts at once one stays, hears the others, and gives way when it is killed", async () => {
  const starts = Array.from({ length: 4 }, start);
  const seconds = await Promise.race([
    Promise.all(starts.map(({ child }) => once(child, "exit"))),
    new Promise<void>((resolve) => {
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
  const formerSince = readOwnedSince(folder)!;
  const next = start();
  await once(next.child.stdout, "data");
  assert.deepEqual(next.lines, ["owner"]);
  assert.ok(readOwnedSince(folder)! > formerSince);
  next.child.kill();
});
