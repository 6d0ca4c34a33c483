/*
 * Sets the platform to `win32` by a mock, so that the name check runs on any system. A first call
 * mixes good names with bad ones and must fail with the folder still empty; a second, with the
 * good ones alone, must write them all.
 */
import assert from "node:assert/strict";
import { readdir } from "node:fs/promises";
import { test } from "node:test";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { writeWorkflowFilesToFolder } from "./index.ts";

test("names that Windows can't hold are refused there before anything is written", async (t) => {
  const refused = [
    "12:30.md",
    "What?.md",
    "a*",
    '"a"',
    "<a>/b.md",
    "a|b",
    "a\tb",
    "a.",
    "a /b.md",
    "con",
    "docs/Con.txt",
    "nul .tar.gz",
    "com1.md",
    "LPT².md",
    "conout$",
    "x".repeat(256),
    "Readme.md",
    "README.md",
  ];
  // These lie just beside a rule: `com0` and `com10.md` miss `com[1-9]`, and `a.con` has the
  // device name only as its ending.
  const held = ["a b.md", ".env", "console.md", "com0", "com10.md", "a.con", "ä-中.md", "docs/x"];
  const asFiles = (paths: string[]) => paths.map((path) => ({ path, content: "" }));
  const folder = createTemporaryFolder(t);
  t.mock.property(process, "platform", "win32");
  await assert.rejects(writeWorkflowFilesToFolder(folder, asFiles([...held, ...refused])), {
    message: `Windows can't store files of these names: ${refused.join(", ")}. They need other names first.`,
  });
  assert.deepEqual(await readdir(folder), []);
  await writeWorkflowFilesToFolder(folder, asFiles(held));
  assert.equal((await readdir(folder)).length, held.length);
});
