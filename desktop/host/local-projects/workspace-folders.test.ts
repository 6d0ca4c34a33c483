/*
 * Opens, registers, reads, saves and removes ordinary folders on real directories, and checks
 * results and exact error messages. Each test makes a home of its own, so the lists it checks hold
 * only what it registered itself. Ids come from registering or opening a directory and are then
 * handed to the calls under test.
 */
import assert from "node:assert/strict";
import { readdir, rm, symlink } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { canLink } from "@orvanta/testing/folders";
import {
  listLocalWorkspaceFolders,
  openLocalWorkspaceDirectory,
  readLocalWorkspaceFolderFile,
  readLocalWorkspaceFolderFiles,
  registerLocalWorkspaceFolder,
  removeLocalWorkspaceFolderRegistration,
  resolveLocalWorkspaceTarget,
  saveLocalWorkspaceFolderFiles,
  type WorkspaceTarget,
} from "./index.ts";
import { createTestHome, workflowFiles } from "./home.testing.ts";

test("a directory opens as what its files say, also after it was a folder", async (context) => {
  if (!canLink) return context.skip();
  const home = await createTestHome(context);
  // Reduces both outcomes to the project or the folder itself, so that their ids and names can be
  // compared. A copy has no result and is ruled out first.
  const open = async (name: string) => {
    const opened = await openLocalWorkspaceDirectory(path.join(home.directory, name));
    assert(opened.kind !== "copy");
    return "project" in opened.result ? opened.result.project : opened.result.folder;
  };
  await home.write("project", workflowFiles({ id: "project", orvanta: {} }));
  await home.write("plain", { "a.txt": "" });
  // Its package.json claims a project but index.ts is lacking. Opening it has to fail rather than
  // fall back to a plain folder.
  await home.write("broken", { "package.json": '{"orvanta":{}}' });
  await symlink(path.join(home.directory, "project"), path.join(home.directory, "link"));

  assert.equal((await open("project")).id, "project");
  // The link leads to the project opened just before, so no second project comes of it.
  assert.equal((await open("link")).id, "project");
  const plain = await open("plain");
  // Opening a folder again finds its record and keeps the id.
  assert.equal((await open("plain")).id, plain.id);
  // With these files the same directory counts as a project and is named by its package, no longer
  // by the directory.
  await home.write("plain", workflowFiles({ orvanta: {} }));
  assert.equal((await open("plain")).name, "Demo");
  await assert.rejects(open("broken"), { message: "Workflow package must contain index.ts." });
  // What was done in the folder is found there.
  assert.deepEqual(
    (await listLocalWorkspaceFolders()).map(({ id }) => id),
    [plain.id],
  );
});

test("a folder that is removed or gone can't be used, and comes back as it was", async (context) => {
  const home = await createTestHome(context);
  const directory = await home.write("plain", { "a.txt": "" });
  const { folder } = await registerLocalWorkspaceFolder(directory);
  // Afterwards the folder is neither listed nor readable by its id, though its directory is still
  // there.
  await removeLocalWorkspaceFolderRegistration(folder.id);
  assert.deepEqual(await listLocalWorkspaceFolders(), []);
  await assert.rejects(readLocalWorkspaceFolderFiles(folder.id), {
    message: `Local workspace folder "${folder.id}" is not registered.`,
  });

  const again = (await registerLocalWorkspaceFolder(directory)).folder;
  // Only updatedAt is set anew, so it is blanked on both sides. The strict comparison also shows
  // that no mark of the removal is left.
  assert.deepEqual({ ...again, updatedAt: "" }, { ...folder, updatedAt: "" });
  await rm(directory, { recursive: true });
  // A lost directory keeps its place in the list, but reading it fails with the folder's name in
  // the message.
  assert.equal((await listLocalWorkspaceFolders())[0]!.available, false);
  await assert.rejects(readLocalWorkspaceFolderFiles(folder.id), {
    message: 'Local workspace folder "plain" path is unavailable.',
  });
});

test("files of a folder are read and saved one by one", async (context) => {
  if (!canLink) return context.skip();
  const home = await createTestHome(context);
  const directory = await home.write("plain", { "a.txt": "a", "b.bin": "\0", ".env": "A=1" });
  await symlink("a.txt", path.join(directory, "link.txt"));
  const { folder } = await registerLocalWorkspaceFolder(directory);
  // The previews are "unknown" because a listing doesn't look into the files. The .env file and
  // the link are left out.
  assert.deepEqual((await readLocalWorkspaceFolderFiles(folder.id)).entries, [
    { path: "a.txt", size: 1, preview: "unknown" },
    { path: "b.bin", size: 1, preview: "unknown" },
  ]);
  const read = (file: string) => readLocalWorkspaceFolderFile(folder.id, file);
  assert.deepEqual((await read("./a.txt")).file, { path: "a.txt", content: "a", size: 1 });
  // Only opening the file shows that it is binary, here by its zero byte.
  assert.equal((await read("b.bin")).entry.preview, "binary");
  await assert.rejects(read(".env"), { message: "Workspace file path .env is excluded." });
  await assert.rejects(read("link.txt"), {
    message: "Project file path link.txt must not contain symbolic links.",
  });

  // The letter "é" takes two bytes in UTF-8, hence the size 2 for one character further down.
  const good = { path: "new/é.txt", content: "é" };
  const cases: [file: unknown, message: string][] = [
    [{ path: "a.txt" }, "Local workspace folder files must contain string paths and contents."],
    [{ path: "node_modules/a", content: "" }, "Workspace file path node_modules/a is excluded."],
    [
      { path: "link.txt", content: "" },
      "Workspace file path link.txt must not contain symbolic links.",
    ],
  ];
  // The good file comes before the bad one each time, so a save that wrote as it went would leave
  // something behind.
  for (const [file, message] of cases) {
    await assert.rejects(saveLocalWorkspaceFolderFiles(folder.id, [good, file as typeof good]), {
      message,
    });
  }
  // The directory "new" would exist if any of the refused saves had written its good file.
  assert.equal((await readdir(directory)).includes("new"), false);
  const saved = await saveLocalWorkspaceFolderFiles(folder.id, [good]);
  assert.deepEqual(saved.files, [{ ...good, size: 2 }]);
  assert.equal((await read("new/é.txt")).file?.content, "é");
});

test("a workspace target leads to its directory", async (context) => {
  const home = await createTestHome(context);
  const { folder } = await registerLocalWorkspaceFolder(await home.write("plain", {}));
  const target = { kind: "folder", folderId: folder.id } as const;
  const resolved = await resolveLocalWorkspaceTarget(target);
  assert.partialDeepStrictEqual(resolved, { target, id: folder.id, folderPath: folder.folderPath });

  // These are shapes that the type forbids but a page could send. The ids ".." and "a/b" are
  // refused for their form, while "none" is well formed and merely unknown.
  const cases: [target: unknown, message: string][] = [
    [null, "Local workspace target must be an object."],
    [{ kind: "folder" }, "Local workspace target is invalid."],
    [{ kind: "folder", folderId: ".." }, 'Invalid local workspace folder id "..".'],
    [{ kind: "project", projectId: "a/b" }, 'Invalid local workspace project id "a/b".'],
    [{ kind: "project", projectId: "none" }, 'Local project "none" is not imported.'],
  ];
  for (const [invalid, message] of cases) {
    await assert.rejects(resolveLocalWorkspaceTarget(invalid as WorkspaceTarget), { message });
  }
});
