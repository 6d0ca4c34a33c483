/*
 * Imports, reads and watches a project that holds one file and one folder without permissions, and
 * expects all three to succeed.
 */
import assert from "node:assert/strict";
import { chmod } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import {
  createLocalProjectWatcher,
  importLocalProjectFolder,
  readLocalProjectFiles,
} from "../index.ts";
import { createTestHome, workflowFiles } from "../home.testing.ts";

/** Administrators may read everything, and Windows has other permissions. */
const skip = !process.getuid?.();

test("what the user may not read keeps nobody from the rest", { skip }, async (context) => {
  const home = await createTestHome(context);
  const files = { ...workflowFiles({ id: "demo" }), "secret.txt": "", "closed/a.txt": "" };
  const folder = await home.write("demo", files);
  const closed = path.join(folder, "closed");
  await chmod(path.join(folder, "secret.txt"), 0);
  await chmod(closed, 0);
  try {
    await importLocalProjectFolder(folder);
    const { entries } = await readLocalProjectFiles("demo");
    // The closed folder counts as empty, so closed/a.txt is absent. secret.txt can still be
    // listed, but reading it fails, which gives "binary".
    assert.deepEqual(
      entries.map((entry) => `${entry.path} ${entry.preview}`),
      ["index.ts text", "package.json text", "secret.txt binary"],
    );
    await (await createLocalProjectWatcher("demo", () => {})).close();
  } finally {
    // A folder of mode 0 can't be emptied, so deleting the tree later would fail.
    await chmod(closed, 0o700);
  }
});
