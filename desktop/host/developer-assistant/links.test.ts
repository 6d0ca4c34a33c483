/*
 * Builds real projects and folders in a test home, links them, damages some of them on disk, and
 * compares the roots and warnings that the link walk and the manifest writer give. The order of
 * setup matters: new links are checked when they are saved, so a target is removed or replaced
 * only after the links to it stand. What is expected covers the order of the roots and their
 * depths as well as their names.
 */
import assert from "node:assert/strict";
import { readFile, rm, stat, symlink, writeFile } from "node:fs/promises";
import path from "node:path";
import { test, type TestContext } from "node:test";
import { canLink } from "@orvanta/testing/folders";
import {
  importLocalProjectFolder,
  registerBuiltinProjectFolder,
  registerLocalWorkspaceFolder,
  removeLocalWorkspaceFolderRegistration,
  updateDeveloperAssistantLinks,
} from "../local-projects/index.ts";
import { createTestHome, workflowFiles } from "../local-projects/home.testing.ts";
import { getDeveloperAssistantLinks } from "./links.ts";
import { createDeveloperAssistantWorkspace } from "./workspace.ts";

/**
 * Adds two shortcuts to the shared home that write a folder and register it in one step. The home
 * is spread, so a test can take write from the same object.
 */
async function createHome(context: TestContext) {
  const home = await createTestHome(context);
  return {
    ...home,
    // The fields of packageJson come after the name, so a test can give an id or the whole
    // declaration of a board.
    async addProject(name: string, packageJson: object = {}) {
      const folder = await home.write(name, {
        ...workflowFiles({ name, ...packageJson }),
        "index.html": "",
      });
      return (await importLocalProjectFolder(folder)).project;
    },
    async addFolder(name: string) {
      return (await registerLocalWorkspaceFolder(await home.write(name, {}))).folder;
    },
  };
}

/**
 * Takes the ids as they are, repeated and unknown ones too. The index keeps the sources apart: a
 * project named first and fourth gets source-0 and source-3.
 */
function createBoard(...projectIds: string[]) {
  const dataSources = projectIds.map((projectId, index) => ({
    id: `source-${index}`,
    kind: "workflow-kv",
    projectId,
    keyPrefixes: ["a."],
  }));
  return { orvanta: { projectType: "kanban", kanban: { dataSources } } };
}

test("links are followed through projects, nearest first, and what can't be reached is told", async (t) => {
  // Without symbolic links two projects can't be made to share a directory below.
  if (!canLink) return t.skip();
  const { addProject, addFolder, write } = await createHome(t);
  const [stonesId, unknownId, chatId] = Array.from({ length: 3 }, () => crypto.randomUUID());
  const stones = await addProject("stones", { id: stonesId });
  // stones is named first and last, so four sources must give three ids.
  const board = await addProject("board", createBoard(stonesId!, unknownId!, chatId!, stonesId!));
  const copy = await addProject("copy");
  const far = await addProject("far");
  const lost = await addProject("lost");
  const notes = await addFolder("notes");
  const removed = await addFolder("removed");
  const emptied = await addFolder("emptied");
  // The third source of the board leads here: to a project that is registered, but isn't the
  // user's.
  const builtinFolder = await write("builtin", workflowFiles({ name: "Chat", id: chatId }));
  await registerBuiltinProjectFolder(builtinFolder, {
    builtinId: "conversation",
    projectType: "workflow",
    homeVisible: true,
  });

  await updateDeveloperAssistantLinks(board.id, [copy.id, lost.id], [notes.id, removed.id]);
  // stones links back to board. The walk has to end in spite of this circle.
  await updateDeveloperAssistantLinks(stones.id, [board.id], [notes.id, emptied.id]);
  await updateDeveloperAssistantLinks(copy.id, [far.id], []);
  await updateDeveloperAssistantLinks(lost.id, [], [emptied.id]);
  await removeLocalWorkspaceFolderRegistration(removed.id);
  for (const { folderPath } of [copy, lost, emptied]) await rm(folderPath, { recursive: true });
  // copy now resolves to the directory of stones, which is entered earlier. So copy gives no root
  // of its own, yet its link is still followed and brings in far at depth 2.
  await symlink(stones.folderPath, copy.folderPath);

  const links = await getDeveloperAssistantLinks(board.id);
  assert.deepEqual(links.directAutomaticProjectIds, [stonesId, unknownId, chatId]);
  // The stored ids come back sorted, and as they are random, the expected order has to be
  // computed.
  assert.deepEqual(links.directManualProjectIds, [copy.id, lost.id].sort());
  // Folders come after all projects, so notes at depth 1 stands behind far at depth 2. Both board
  // and stones link to notes, but it is listed once.
  assert.deepEqual(
    links.accessibleRoots.map(({ name, rootPath, depth, role }) => [name, rootPath, depth, role]),
    [
      ["board", board.folderPath, 0, "primary"],
      ["stones", stones.folderPath, 1, "linked"],
      ["far", far.folderPath, 2, "linked"],
      ["notes", notes.folderPath, 1, "linked"],
    ],
  );
  // Sets leave the order of the warnings open. emptied is reached through stones; the link that
  // lost has to it is not followed, because a project without a directory is not entered.
  assert.deepEqual(
    new Set(links.warnings.map(({ code, relation, message }) => `${code} ${relation} ${message}`)),
    new Set([
      `project_not_imported kanban-data-source Linked project "${unknownId}" is not imported.`,
      `project_not_editable kanban-data-source Linked project "Chat" is not an editable user project.`,
      `path_unavailable manual Linked project "lost" path is unavailable: ENOENT: no such file or directory, realpath '${lost.folderPath}'`,
      `folder_not_registered manual Linked folder "${removed.id}" is not registered.`,
      `path_unavailable manual Linked folder "emptied" path is unavailable: ENOENT: no such file or directory, realpath '${emptied.folderPath}'`,
    ]),
  );
  // For the project that the walk starts from, the same troubles are errors and not warnings.
  await assert.rejects(getDeveloperAssistantLinks("nobody"), /"nobody" is not imported\.$/);
  await assert.rejects(getDeveloperAssistantLinks(chatId!), /require an editable user project/);
});

test("a board whose declaration is broken keeps its other links", async (t) => {
  const { addProject } = await createHome(t);
  const other = await addProject("other");
  const board = await addProject("board", createBoard());
  await updateDeveloperAssistantLinks(board.id, [other.id], []);
  // The directory is still there, so its root can be resolved and just the reading of the board
  // fails.
  await writeFile(path.join(board.folderPath, "package.json"), "{");

  const { accessibleRoots, warnings, directAutomaticProjectIds } = await getDeveloperAssistantLinks(
    board.id,
  );
  assert.deepEqual(directAutomaticProjectIds, []);
  assert.deepEqual(
    accessibleRoots.map(({ name }) => name),
    ["board", "other"],
  );
  const source = { kind: "project", projectId: board.id };
  // The message ends with a reason that is worded elsewhere, so it is matched by its beginning;
  // the last dot of the pattern asks that some reason follows.
  const [{ message, ...warning }] = warnings as [(typeof warnings)[number]];
  assert.deepEqual(warning, { code: "manifest_invalid", relation: "kanban-data-source", source });
  assert.match(message, /^Project "board" has an invalid Kanban dependency declaration: ./);
});

test("a folder is reached alone, and the file that says so goes with its run", async (t) => {
  const { addFolder } = await createHome(t);
  const folder = await addFolder("notes");
  const target = { kind: "folder", folderId: folder.id } as const;
  const { manifestPath, close } = await createDeveloperAssistantWorkspace(target);
  const text = await readFile(manifestPath, "utf8");
  assert.deepEqual(JSON.parse(text), {
    schemaVersion: 2,
    primaryTarget: target,
    roots: [{ target, name: "notes", rootPath: folder.folderPath, depth: 0, role: "primary" }],
    warnings: [],
  });
  // Indentation and the final line break are lost in parsing, so the text is looked at too.
  assert.ok(text.startsWith('{\n  "schemaVersion": 2,\n') && text.endsWith("\n}\n"));
  // The mask takes the type of the file out of the mode and leaves the permissions. Windows
  // doesn't keep them for owner, group and others.
  if (process.platform !== "win32") assert.equal((await stat(manifestPath)).mode & 0o777, 0o600);
  await close();
  // Closing twice must not fail.
  await close();
  await assert.rejects(stat(path.dirname(manifestPath)), /ENOENT/);

  await removeLocalWorkspaceFolderRegistration(folder.id);
  const refusal = { message: `Local workspace folder "${folder.id}" is not registered.` };
  await assert.rejects(createDeveloperAssistantWorkspace(target), refusal);
});
