/*
 * Sets files back in time and checks which of them are removed: first by the sweep through the
 * user data, then by listing the files of a project. Age, name and place decide together, so the
 * cases vary all three.
 */
import assert from "node:assert/strict";
import { existsSync, readdirSync, utimesSync } from "node:fs";
import path from "node:path";
import { test } from "node:test";
import { removeAbandonedFiles } from "./abandoned-files.ts";
import { listProjectFiles } from "./files/listing.ts";
import { createTestHome } from "./home.testing.ts";

test("of the temporary files only those go that nobody is writing any more", async (context) => {
  const home = await createTestHome(context);
  // The third file is as fresh as the sweep, so a process may still be writing it. The last two
  // are old enough and must stay nonetheless.
  const cases: [file: string, ageInHours: number, stays: boolean][] = [
    ["local-projects.json.1.tmp", 2, false],
    ["workflow-kv/a/workflow/b/key.json.7.x.1.tmp", 2, false],
    ["workflow-kv/a/.transactions/7.json.7.x.2.tmp", 0, true],
    ["workflow-persistent-values/a/workflow/b/key.json", 2, true],
    ["workflow-files/file/users-own.tmp", 2, true],
  ];
  const userData = await home.write(
    "user-data",
    Object.fromEntries(cases.map(([file]) => [file, ""])),
  );
  for (const [file, ageInHours] of cases) {
    // utimesSync takes seconds: an age of 2 hours is 7200 seconds back.
    const time = Date.now() / 1000 - ageInHours * 3600;
    utimesSync(path.join(userData, file), time, time);
  }
  await removeAbandonedFiles();
  for (const [file, , stays] of cases) {
    assert.equal(existsSync(path.join(userData, file)), stays, file);
  }

  const names = [`.env.${crypto.randomUUID()}.tmp`, "own.tmp"];
  const project = await home.write("project", Object.fromEntries(names.map((name) => [name, ""])));
  // Both get the same very old time, so it can't be their age that tells them apart.
  for (const name of names) utimesSync(path.join(project, name), 0, 0);
  // Called for its side effect; what it lists isn't looked at.
  await listProjectFiles(project);
  assert.deepEqual(readdirSync(project), ["own.tmp"]);
});
