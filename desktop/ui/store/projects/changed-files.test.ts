/*
 * Breaks the package of an open project on disk and then restores it, checking that the store
 * shows an error in between, lists a file that was written just before, and ends with empty
 * output.
 */
import assert from "node:assert/strict";
import { readFile, writeFile } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { openNewProject } from "@orvanta/testing/application";
import { startTestStore } from "@orvanta/testing/store";
import { loadWorkflows, selectWorkflow } from "../index.ts";

test("what is wrong with a package is told until it is mended", async (t) => {
  const store = await startTestStore(t);
  const { id, folderPath } = await openNewProject(store.application, "");
  await loadWorkflows({ selectDefault: false });
  assert.equal(await selectWorkflow(id), true);
  const packageFile = path.join(folderPath, "package.json");
  const content = await readFile(packageFile, "utf8");
  // As a merge does that ends with a conflict.
  await writeFile(path.join(folderPath, "merged.md"), "");
  // A lone brace is not valid JSON, so the package can't be parsed until the content read above is
  // written back.
  await writeFile(packageFile, "{");
  await store.until(({ output }) => output.type === "error");
  await store.until(({ fileEntries }) => fileEntries.some((entry) => entry.path === "merged.md"));
  await writeFile(packageFile, content);
  await store.until(({ output }) => output.type === "empty");
});
