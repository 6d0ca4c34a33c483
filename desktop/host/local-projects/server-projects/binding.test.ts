/*
 * Binds a local project without a package id to a server project and checks that all that hangs on
 * the old id follows: the registry record, links from other projects, stored values and
 * package.json. A binding is staged first, which puts it on record, and completed in a second
 * call. The tests make the second step fail at different points and then bind again, to show that
 * the staged record is enough to go on with.
 */
import assert from "node:assert/strict";
import fs from "node:fs";
import { mkdir, readFile, rm, writeFile } from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import path from "node:path";
import { test, type TestContext } from "node:test";
import { setTimeout } from "node:timers/promises";
import { createLocalWorkflowKVStore, listLocalWorkflowKVEntries } from "orvanta/stores";
import {
  completeLocalProjectServerBinding,
  configureLocalProjects,
  getCurrentProjectId,
  importLocalProjectFolder,
  readLocalProjectSummary,
  rebindLocalProjectId,
  resolveLocalProjectDataPaths,
  saveLocalProjectFiles,
  stageLocalProjectServerBinding,
  updateDeveloperAssistantLinks,
  type MoveStoredProject,
} from "../index.ts";
import { createTestHome, workflowFiles } from "../home.testing.ts";

const SERVER_ID = "00000000-0000-4000-8000-000000000001";
const OTHER_ID = "00000000-0000-4000-8000-000000000002";
/**
 * The slash at the end of the URL is dropped when the binding is staged, as the first test
 * expects.
 */
const BINDING = { projectId: SERVER_ID, serverUrl: "https://server.example/" };

async function openProjects(context: TestContext) {
  const home = await createTestHome(context);
  const open = async (name: string, id = "") =>
    (await importLocalProjectFolder(await home.write(name, workflowFiles({ id, name })))).project;
  const project = await open("mine");
  const neighbour = await open("neighbour", OTHER_ID);
  // The neighbour links to the project by its id, so this link has to follow when the id changes.
  await updateDeveloperAssistantLinks(neighbour.id, [project.id]);

  const moves: string[][] = [];
  const { settings } = home;
  // Configures the projects again with a mover of the test's choice in place of the one that moves
  // what is stored by project id. A later call replaces the earlier mover, so a test can make it
  // fail and then work.
  const moveStored = (move: MoveStoredProject) =>
    configureLocalProjects({
      ...settings,
      storedProjects: { ...settings.storedProjects, holdWrites: (change) => change(move) },
    });
  moveStored(async (...ids) => void moves.push(ids));
  const bind = async (binding = BINDING, projectId = project.id) => {
    const staged = await stageLocalProjectServerBinding(projectId, binding);
    return completeLocalProjectServerBinding(staged.id);
  };
  return { home, project, moves, moveStored, bind };
}

test("a bound project goes on under the id of the server", async (context) => {
  const { home, project, moves, bind } = await openProjects(context);
  const userDataDir = path.join(home.directory, "user-data");
  const { kvStoreDir: rootDir } = resolveLocalProjectDataPaths(userDataDir, project.folderPath);
  const kv = createLocalWorkflowKVStore({ rootDir });
  const namespaces = (workflowName: string) => [
    { scope: "workflow" as const, workflowName },
    { scope: "conversation" as const, workflowName, conversationId: "one" },
  ];
  // Runs call a project without an id by its folder.
  for (const namespace of [...namespaces("mine"), ...namespaces("other")]) {
    // Each value is the name it was stored under, which tells afterwards whose values have moved
    // and that those of other have not.
    await kv.setValue({ ...namespace, key: "a", value: namespace.workflowName });
  }
  const written = await listLocalWorkflowKVEntries({ rootDir });
  const terminalKv = createLocalWorkflowKVStore({
    rootDir: path.join(home.directory, "terminal-values"),
  });
  await terminalKv.setValue({ ...namespaces("mine")[0]!, key: "a", value: "from a terminal" });

  const bound = await bind();
  assert.deepEqual([bound.id, bound.packageId], [SERVER_ID, SERVER_ID]);
  assert.deepEqual(bound.serverBinding, { ...BINDING, serverUrl: "https://server.example" });
  assert.equal(bound.pendingServerBinding, undefined);
  const stored = await home.readRegistryFile();
  assert.deepEqual(stored.projects[OTHER_ID].assistantLinkedProjectIds, [SERVER_ID]);
  assert.deepEqual(Object.keys(stored), ["projects", "folders"]);

  for (const namespace of namespaces(SERVER_ID)) {
    assert.equal(await kv.getValue({ ...namespace, key: "a" }), "mine");
  }
  assert.equal(
    await terminalKv.getValue({ ...namespaces(SERVER_ID)[0]!, key: "a" }),
    "from a terminal",
  );
  // Entries are compared as sorted texts, so their order does not count. Replacing by a string
  // changes just the first match in each text, and the new id can change the order, hence the
  // second sort.
  const texts = (entries: object[]) => entries.map((entry) => JSON.stringify(entry)).sort();
  assert.deepEqual(
    texts((await listLocalWorkflowKVEntries({ rootDir })).items),
    texts(written.items)
      .map((text) => text.replace('"mine"', `"${SERVER_ID}"`))
      .sort(),
  );

  // Whoever still has the old id reaches the project, and binding it again changes nothing.
  assert.equal((await readLocalProjectSummary(project.id)).id, SERVER_ID);
  // Staging finds the same binding in place and returns the project as it is, and completing it
  // keeps the id. So the three calls of bind up to here leave a single move on the list.
  assert.deepEqual(await bind(), bound);
  assert.deepEqual(await bind(BINDING, SERVER_ID), bound);
  assert.deepEqual(moves, [[project.id, SERVER_ID]]);
  await assert.rejects(bind({ ...BINDING, projectId: OTHER_ID }), {
    message: "This local project is already bound to another server application.",
  });

  // The old id is free, so another project may have it.
  await importLocalProjectFolder(await home.write("new", workflowFiles({ id: project.id })));
  // An id that a project has now goes before the same id as a former one, so this no longer leads
  // to the bound project.
  assert.equal(getCurrentProjectId(project.id), project.id);
});

test("a binding whose values can't follow is finished by the next call", async (context) => {
  const { home, project, moves, bind } = await openProjects(context);
  const userDataDir = path.join(home.directory, "user-data");
  const { kvStoreDir: rootDir } = resolveLocalProjectDataPaths(userDataDir, project.folderPath);
  const kv = createLocalWorkflowKVStore({ rootDir });
  await kv.setValue({ scope: "workflow", workflowName: "mine", key: "a", value: 1 });
  // A transaction file with broken JSON makes the value store fail, so the binding stops after it
  // was staged. Removing the file is all that the next call needs.
  const damaged = path.join(rootDir, ".transactions", "damaged.json");
  await mkdir(path.dirname(damaged));
  await writeFile(damaged, "{");
  await assert.rejects(bind(), /transaction/);

  await rm(damaged);
  assert.equal((await bind()).id, SERVER_ID);
  assert.equal(await kv.getValue({ scope: "workflow", workflowName: SERVER_ID, key: "a" }), 1);
  assert.deepEqual(Object.keys(await home.readRegistryFile()), ["projects", "folders"]);
  // The stored data had already been moved when the values failed, and the second call moves it
  // again. A mover must therefore bear being called twice with the same ids.
  assert.deepEqual(moves, [
    [project.id, SERVER_ID],
    [project.id, SERVER_ID],
  ]);
});

test("what is saved while a project gets another id does not bring back the old one", async (context) => {
  const { project, moveStored } = await openProjects(context);
  const files = Object.entries(workflowFiles()).map(([path, content]) => ({ path, content }));
  let saving: Promise<unknown> | undefined;
  // The save starts in the middle of the id change and has to wait for its end. Awaiting it alone
  // would block both for good, so the move goes on after 100 ms; a save that did not wait would
  // have that time to do its damage.
  moveStored(async () => {
    saving = saveLocalProjectFiles(project.id, files);
    await Promise.race([saving, setTimeout(100)]);
  });
  const bound = await rebindLocalProjectId(project.id, SERVER_ID);
  // When its turn comes, the save finds a project whose package has the server's id, so files that
  // would take this id away are refused.
  await assert.rejects(saving!, { message: "Workflow package id must not be empty." });
  assert.deepEqual(await readLocalProjectSummary(SERVER_ID), bound);
});

test("a binding that can't be made changes nothing", async (context) => {
  const { home, project, moves, moveStored, bind } = await openProjects(context);
  const before = await home.readRegistryFile();
  await assert.rejects(bind({ ...BINDING, projectId: "server" }), {
    message: 'Invalid server workflow id "server". Expected a UUID.',
  });
  await assert.rejects(bind({ ...BINDING, projectId: OTHER_ID }), {
    message: `Local project "${OTHER_ID}" already exists.`,
  });
  await assert.rejects(completeLocalProjectServerBinding(project.id), {
    message: "The local project has no pending server binding.",
  });
  assert.deepEqual(await home.readRegistryFile(), before);

  await stageLocalProjectServerBinding(project.id, BINDING);
  await assert.rejects(bind({ ...BINDING, serverUrl: "https://other.example" }), {
    message: "This local project has an unfinished binding on another server.",
  });
  const staged = await home.readRegistryFile();
  // From here on the binding is staged but the data can't be moved. Both ways of changing the id
  // must then leave the registry as staged and package.json with its empty id.
  moveStored(async () => {
    throw new Error("disk full");
  });
  await assert.rejects(completeLocalProjectServerBinding(project.id), {
    message: "disk full",
  });
  await assert.rejects(rebindLocalProjectId(project.id, SERVER_ID), {
    message: "disk full",
  });
  assert.deepEqual(await home.readRegistryFile(), staged);
  const packageFile = path.join(project.folderPath, "package.json");
  assert.equal(JSON.parse(await readFile(packageFile, "utf8")).id, "");
  assert.deepEqual(moves, []);
  moveStored(async () => {});
  assert.equal((await bind()).id, SERVER_ID);
});

test("a package.json that can't be written leaves its project as it was", async (context) => {
  const { home, project, bind } = await openProjects(context);
  await stageLocalProjectServerBinding(project.id, BINDING);
  const staged = await home.readRegistryFile();
  // The real function is taken before the mock is set, as the mock would otherwise call itself.
  const { renameSync } = fs;
  const rename = context.mock.method(fs, "renameSync", (from: string, to: string) => {
    if (path.basename(to) === "package.json") throw new Error("EACCES: permission denied");
    renameSync(from, to);
  });
  // Replacing a method of fs does not reach modules that import it by name until the exports are
  // synced. The same goes for taking the mock away, so each change is followed by a sync.
  syncBuiltinESMExports();
  context.after(syncBuiltinESMExports);
  await assert.rejects(completeLocalProjectServerBinding(project.id), /EACCES/);
  assert.deepEqual(await home.readRegistryFile(), staged);

  rename.mock.restore();
  syncBuiltinESMExports();
  assert.equal((await bind()).id, SERVER_ID);
});
