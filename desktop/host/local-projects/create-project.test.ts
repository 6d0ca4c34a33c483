/*
 * Runs the making and copying of local projects against real directories, then reads the folders
 * and the project list back. A test that touches the disk calls createTestHome before anything
 * else, since the usual parent directory is expected under that home. Refusals of a name are
 * matched by message key, refusals of a whole creation by their text, so a reworded message breaks
 * the latter.
 */
import assert from "node:assert/strict";
import { readdir, readFile, readlink, rm, symlink, writeFile } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import type { OrvantaLocalizedError } from "@orvanta/shared/i18n";
import { canLink } from "@orvanta/testing/folders";
import {
  cloneLocalProject,
  createLocalProjectFromFiles,
  importLocalProjectFolder,
  listLocalProjects,
  normalizeLocalProjectDirectoryName,
} from "./index.ts";
import { createTestHome, workflowFiles } from "./home.testing.ts";

/**
 * The order counts: package.json comes first, so slice(0, 1) below leaves out index.ts and
 * slice(1) leaves out package.json.
 */
const FILES = Object.entries(workflowFiles({ id: "example", license: "MIT" })).map(
  ([path, content]) => ({ path, content }),
);

test("the project's name is that of its directory, on every system", () => {
  assert.equal(normalizeLocalProjectDirectoryName(" Aux project "), "Aux project");
  const refusals: [key: string, names: string[]][] = [
    ["projectNameUnusable", ["", "a/b", "a\\b", "a:b", "a\tb"]],
    ["projectNameEndsWithDot", ["..", "name."]],
    ["projectNameReserved", ["aux", "Com1.txt"]],
    ["projectNameTooLong", ["漢".repeat(86)]],
  ];
  // The limit is in bytes: 86 characters of three UTF-8 bytes make 258, over 255, while 85 would
  // just fit. The order of the checks shows too, as ".." is refused for its final dot before the
  // check for unusable characters.
  for (const [key, names] of refusals) {
    for (const name of names) {
      assert.throws(
        () => normalizeLocalProjectDirectoryName(name),
        (error: OrvantaLocalizedError) => error.orvantaI18n?.key === key,
        name,
      );
    }
  }
});

test("a new project lies in the user's documents, unbound", async (context) => {
  const home = await createTestHome(context);
  const { project } = await createLocalProjectFromFiles({ displayName: " New ", files: FILES });
  assert.equal(project.folderPath, path.join(home.directory, "documents/workflow-projects/New"));
  // The given package.json has the id "example", but creation empties it, so the project starts
  // without a package id.
  assert.equal(project.packageId, null);
  // Compared as text, so key order, indentation and the final newline count as well.
  assert.equal(
    await readFile(path.join(project.folderPath, "package.json"), "utf8"),
    '{\n  "id": "",\n  "name": "New",\n  "version": "1.0.0",\n  "license": "MIT"\n}\n',
  );

  // Deleted by hand and made again, it is another project, and the only one there.
  await rm(project.folderPath, { recursive: true });
  const again = await createLocalProjectFromFiles({ displayName: "New", files: FILES });
  assert.notEqual(again.project.id, project.id);
  // The record of the deleted directory must not be listed beside the new one, though both have
  // the same path.
  assert.deepEqual(
    (await listLocalProjects()).map(({ id }) => id),
    [again.project.id],
  );
});

test("a project that can't be made leaves nothing behind", async (context) => {
  if (!canLink) return context.skip();
  const home = await createTestHome(context);
  const parent = await home.write("parent", { "Taken/file": "" });
  await symlink(parent, path.join(home.directory, "link"));
  // A plain file where the documents directory belongs makes mkdir fail. That error is swallowed,
  // and the case with an empty parent then ends in the "missing" message.
  await writeFile(path.join(home.directory, "documents"), "");
  const cases: [
    displayName: string,
    parent: string,
    files: typeof FILES,
    message: string | RegExp,
  ][] = [
    [" ", parent, FILES, "Workflow display name must not be empty."],
    ["Taken", parent, FILES, "项目目录“Taken”已存在，请修改项目名称或选择其它存放路径。"],
    ["New", path.join(parent, "none"), FILES, "所选项目存放路径不存在或无法访问。"],
    ["New", "", FILES, "所选项目存放路径不存在或无法访问。"],
    ["New", path.join(home.directory, "link"), FILES, "项目存放路径必须是实际存在的真实文件夹。"],
    ["New", parent, FILES.slice(0, 1), "Workflow package must contain index.ts."],
    ["New", parent, FILES.slice(1), "Workflow package must contain package.json."],
    ["New", parent, [...FILES, { path: "index.ts/a", content: "" }], /^EEXIST|^ENOTDIR/],
  ];
  // Only the last case gets as far as writing: index.ts can't be both a file and a directory, so
  // it fails with files already staged.
  for (const [displayName, parentDirectoryPath, files, message] of cases) {
    await assert.rejects(createLocalProjectFromFiles({ displayName, parentDirectoryPath, files }), {
      message,
    });
  }
  // Staged files must be gone too, not just the project's final directory.
  assert.deepEqual(await readdir(parent, { recursive: true }), ["Taken", "Taken/file"]);
  assert.deepEqual(await listLocalProjects(), []);
});

test("a copy holds the project's own files, its links as they are written", async (context) => {
  if (!canLink) return context.skip();
  const home = await createTestHome(context);
  const projectInfo = { localizedNames: { en: "Source" }, declarations: ["multilingual"] };
  const folder = await home.write("source", {
    ...workflowFiles({ id: "source", orvanta: { projectInfo } }),
    "src/a.ts": "",
    "src/.env.local": "",
    "src/node_modules/x.js": "",
    ".git/config": "",
    ".env": "",
    ".env.example": "",
  });
  await symlink("src/a.ts", path.join(folder, "link.ts"));
  // Imported under its package id, the project can be cloned as "source" below.
  await importLocalProjectFolder(folder);

  const { project } = await cloneLocalProject("source", { displayName: "Copy" });
  assert.equal(project.packageId, null);
  assert.equal(project.name, "Copy");
  assert.deepEqual(project.projectInfo.localizedNames, {}, "it would be shown as its original");
  assert.deepEqual(project.projectInfo.declarations, ["multilingual"]);
  // Sorted because readdir promises no order.
  assert.deepEqual((await readdir(project.folderPath, { recursive: true })).sort(), [
    ".env.example",
    "index.ts",
    "link.ts",
    "package.json",
    "src",
    "src/a.ts",
  ]);
  // Kept relative, the link leads to the copy's own src/a.ts; a resolved path would lead back into
  // the source.
  assert.equal(await readlink(path.join(project.folderPath, "link.ts")), "src/a.ts");

  // The source folder itself counts as inside, since the copy would lie at source/Inner.
  for (const parentDirectoryPath of [folder, path.join(folder, "src")]) {
    await assert.rejects(
      cloneLocalProject("source", { displayName: "Inner", parentDirectoryPath }),
      {
        message: "项目存放路径不能位于来源项目目录内，请选择其它位置。",
      },
    );
  }
});
