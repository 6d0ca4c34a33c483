/** People copy, rename, move and check out folders, and edit them by hand. Nothing may be lost by it. */
import assert from "node:assert/strict";
import fs from "node:fs";
import { cp, readFile, rename, rm, utimes, writeFile } from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import path from "node:path";
import { test } from "node:test";
import {
  createLocalWorkflowKVStore,
  createLocalWorkflowPersistentValueContext,
} from "orvanta/stores";
import {
  assertLocalProjectDependenciesAvailable,
  cloneLocalProject,
  configureBuiltinProjectRegistrationTypes,
  configureLocalProjectRegistryNamespace,
  createLocalProjectFromFiles,
  importLocalProjectFolder,
  listLocalProjects,
  locateProjectData,
  openLocalWorkspaceDirectory,
  removeLocalProjectRegistration,
  saveLocalProjectEnvConfig,
  saveLocalProjectFiles,
  updateLocalProjectInfo,
  type LocalProjectSummary,
} from "./index.ts";
import { createTestHome, workflowFiles, type TestHome } from "./home.testing.ts";

const SERVER_ID = "00000000-0000-4000-8000-000000000001";
/**
 * Belongs to a built-in project just in the test that configures the catalog. Elsewhere it is
 * simply a second package id.
 */
const BUILTIN_ID = "00000000-0000-4000-8000-000000000002";

/** What the runs of a project find of what they have stored. */
function openData(home: TestHome, project: LocalProjectSummary) {
  // A project that was renamed may keep its values under its former folder. If folderPath ends in
  // new and valuesFolder in old, a project without a package id reads the values of old.
  const { folderPath, valuesFolder = folderPath, packageId } = project;
  const { kvStoreDir, persistentValueStoreDir, persistentValueWorkflowName } = locateProjectData(
    home.settings.userData,
    project,
  );
  const workflowName = packageId ?? path.basename(valuesFolder);
  const values = createLocalWorkflowKVStore({ rootDir: kvStoreDir });
  const memory = { scope: "conversation", workflowName, conversationId: "one", key: "a" } as const;
  // This store gets its workflow name from locateProjectData, and the one above from the package
  // id or folder. A change of folder can break either, so both are written and read.
  const { workflow: documents } = createLocalWorkflowPersistentValueContext({
    rootDir: persistentValueStoreDir,
    workflowName: persistentValueWorkflowName,
  });
  return {
    async write(value: string) {
      await values.setValue({ ...memory, value });
      await documents.setValue("a", value);
    },
    // Gives undefined for each value that isn't found, so a project without data reads as two of
    // them.
    read: async () => [await values.getValue(memory), await documents.getValue("a")],
  };
}

/** Registers a project whose runs have stored the name of its folder. */
async function addProject(
  home: TestHome,
  folder: string,
  packageJson: object = { name: folder },
): Promise<LocalProjectSummary> {
  const directory = await home.write(folder, workflowFiles(packageJson));
  const { project } = await importLocalProjectFolder(directory);
  // The stored text stays the same when the folder gets another name, so it tells later whose data
  // was found.
  await openData(home, project).write(folder);
  return project;
}

/** Opens a folder, and checks which project goes on there: the one of another folder, or a new one. */
async function assertHoldsProjectOf(
  home: TestHome,
  folder: string,
  before: string | undefined,
): Promise<void> {
  const { project } = await importLocalProjectFolder(path.join(home.directory, folder));
  // Both stores have to agree. The value expected is the name that the project's folder had when
  // it was added, or undefined for a project without data; the folder's present name serves as the
  // message.
  assert.deepEqual(await openData(home, project).read(), [before, before], folder);
}

/** Each folder gets the name of the next one. The page lists all projects before one can be opened. */
async function rotate(home: TestHome, ...folders: string[]): Promise<void> {
  const places = folders.map((folder) => path.join(home.directory, folder));
  // The last folder steps aside to free its name, and the others move up from the end. For old,
  // new, third: third goes aside, new becomes third, old becomes new, and the one aside becomes
  // old.
  await rename(places.at(-1)!, `${places[0]}.aside`);
  for (let index = places.length - 1; index > 0; index -= 1) {
    await rename(places[index - 1]!, places[index]!);
  }
  await rename(`${places[0]}.aside`, places[0]!);
  await listLocalProjects();
}

/** What is done to the folder "old" of a registered project, before the folder "new" is opened. */
const CHANGES: {
  what: string;
  /**
   * Goes into the package.json of "old". A case without it gets an empty id there.
   */
  packageId?: string;
  /**
   * next is the path of "new", where nothing lies yet. projectId is the id under which "old" is
   * registered.
   */
  change(home: TestHome, old: string, next: string, projectId: string): Promise<unknown>;
  /**
   * Given where opening "new" has to report a copy first. It is then imported for this purpose.
   */
  opened?: "own-project" | "replacement";
  /** Whether "new" goes on as the project with all that it has. */
  goesOn: boolean;
  /** Which projects the other folders hold, by the folders that they had at first. */
  others?: Record<string, string | undefined>;
}[] = [
  { what: "renamed", change: (_home, old, next) => rename(old, next), goesOn: true },
  {
    what: "renamed, of a server",
    packageId: SERVER_ID,
    // Here the package.json carries an id along. In the case before its id is empty, so the
    // project has to be recognized without it.
    change: (_home, old, next) => rename(old, next),
    goesOn: true,
  },
  {
    what: "renamed after it left the list",
    packageId: SERVER_ID,
    // The folder is renamed while the list doesn't hold the project, and it still has to get back
    // its id and values.
    async change(_home, old, next, projectId) {
      await removeLocalProjectRegistration(projectId);
      await rename(old, next);
    },
    goesOn: true,
  },
  {
    what: "renamed, and a new project made in its place",
    // The new project takes the path that the registered one had, and must not find the values
    // stored from there.
    async change(home, old, next) {
      await rename(old, next);
      // Inside this callback, path is the name of a file and hides the module.
      const files = Object.entries(workflowFiles()).map(([path, content]) => ({ path, content }));
      const parentDirectoryPath = home.directory;
      await createLocalProjectFromFiles({ displayName: "old", parentDirectoryPath, files });
    },
    goesOn: true,
    others: { old: undefined },
  },
  ...[
    { what: "renamed, and an unknown project put in its place", stranger: {} },
    { what: "renamed, and one of a server put in its place", stranger: { id: BUILTIN_ID } },
    {
      what: "renamed, of a server, and another put in its place",
      packageId: SERVER_ID,
      stranger: {},
    },
  ].map(({ stranger, ...rest }) => ({
    ...rest,
    // The registered project is not opened in its new place yet, and its old place holds a
    // stranger. Copying it now would copy the stranger's files, so it has to be refused.
    async change(home: TestHome, old: string, next: string, projectId: string) {
      await rename(old, next);
      await home.write("old", workflowFiles({ name: "Stranger", ...stranger }));
      await listLocalProjects();
      const copying = cloneLocalProject(projectId, { displayName: "Copy" });
      await assert.rejects(copying, /Another project lies in /);
    },
    goesOn: true,
    others: { old: undefined },
  })),
  {
    what: "exchanged with that of another project",
    // Both folders are registered before they change places, so each path is known for the wrong
    // project. The values have to follow the files.
    async change(home) {
      await addProject(home, "new");
      await rotate(home, "old", "new");
    },
    goesOn: true,
    others: { old: "new" },
  },
  {
    what: "exchanged with that of another project, which is opened first",
    async change(home) {
      await addProject(home, "new");
      await rotate(home, "old", "new");
      // Opens the other folder first: the project of "old" must not lose its values before its own
      // folder is opened.
      await assertHoldsProjectOf(home, "old", "new");
    },
    goesOn: true,
    others: { old: "new" },
  },
  {
    what: "exchanged with that of a project of the same name",
    async change(home) {
      // Both packages bear the same name, so the name can't tell which project lies where.
      await addProject(home, "new", { name: "old" });
      await rotate(home, "old", "new");
    },
    goesOn: true,
    others: { old: "new" },
  },
  {
    what: "exchanged, of a server, with that of another project, which is opened first",
    packageId: SERVER_ID,
    async change(home) {
      // Both packages have an id here, so each folder says itself which project it holds.
      await addProject(home, "new", { id: BUILTIN_ID });
      await rotate(home, "old", "new");
      await assertHoldsProjectOf(home, "old", "new");
    },
    goesOn: true,
    others: { old: "new" },
  },
  {
    what: "exchanged, of a server, with that of a project that has no id",
    packageId: SERVER_ID,
    async change(home) {
      // This one has no package id, so just one of the two folders names its project.
      await addProject(home, "new");
      await rotate(home, "old", "new");
    },
    goesOn: true,
    others: { old: "new" },
  },
  {
    what: "one of three that change places, and one of them back",
    // After the first round old holds the files of third, new those of old, and third those of
    // new. Exchanging old and third brings the files of third home and those of new into old,
    // while the project under test stays in new.
    async change(home) {
      await addProject(home, "new");
      await addProject(home, "third");
      await rotate(home, "old", "new", "third");
      await assertHoldsProjectOf(home, "old", "third");
      await assertHoldsProjectOf(home, "third", "new");
      await rotate(home, "old", "third");
      await assertHoldsProjectOf(home, "third", "third");
    },
    goesOn: true,
    others: { old: "new", third: "third" },
  },
  {
    what: "copied, and the original deleted",
    // The copy is another directory than the original. As the original is gone, the copy still has
    // to go on as the project.
    async change(_home, old, next) {
      await cp(old, next, { recursive: true });
      await rm(old, { recursive: true });
    },
    goesOn: true,
  },
  {
    what: "copied",
    // Without a package id nothing is asked: "new" opens at once as a project without values, and
    // "old" keeps its own.
    change: (_home, old, next) => cp(old, next, { recursive: true }),
    goesOn: false,
  },
  {
    what: "copied, of a server, as a project of its own",
    packageId: SERVER_ID,
    // Two folders hold the same id now. As a project of its own the copy gets an empty id in its
    // package.json, and none of the values.
    change: (_home, old, next) => cp(old, next, { recursive: true }),
    opened: "own-project",
    goesOn: false,
  },
  {
    what: "copied, of a server, in place of the original",
    packageId: SERVER_ID,
    // The same beginning, but here the copy keeps the id and the values, and "old" leaves the
    // list.
    change: (_home, old, next) => cp(old, next, { recursive: true }),
    opened: "replacement",
    goesOn: true,
  },
  {
    what: "copied, of a server, over another project",
    packageId: SERVER_ID,
    async change(home, old, next) {
      // Registers "new" under another id, which the copied package.json then overwrites. The
      // outcome must be neither the original's values nor those that were stored for "new" before.
      await addProject(home, "new", { id: "other" });
      await cp(old, next, { recursive: true });
    },
    opened: "own-project",
    goesOn: false,
  },
];

// Where a case names no others, a project that goes on in "new" leaves no second one in the list,
// and one that doesn't go on is still in "old" with its values.
for (const {
  what,
  packageId = "",
  change,
  opened: purpose,
  goesOn,
  others = goesOn ? {} : { old: "old" },
} of CHANGES) {
  test(`a folder is ${what}`, async (context) => {
    const home = await createTestHome(context);
    const project = await addProject(home, "old", { id: packageId, name: "old" });
    const old = project.folderPath;
    const next = path.join(home.directory, "new");

    await change(home, old, next, project.id);
    // Reassigned below when a copy is reported, so that the checks after it serve both ways of
    // opening.
    let opened = await openLocalWorkspaceDirectory(next);
    if (purpose) {
      // Looks at the kind and the folder of the original, and leaves the other fields open.
      assert.partialDeepStrictEqual(opened, { kind: "copy", original: { folderPath: old } });
      const result = await importLocalProjectFolder(next, purpose);
      opened = { kind: "project", result };
    }
    // Also narrows the type, so that result can be read.
    assert(opened.kind === "project");
    const { id } = opened.result.project;
    assert.equal(id === project.id, goesOn);
    // A project that goes on keeps what it had in its package.json. One that starts anew has an
    // empty id in the file itself, not just in the registry.
    const nextPackageId = goesOn ? packageId : "";
    assert.equal(JSON.parse(await readFile(`${next}/package.json`, "utf8")).id, nextPackageId);
    assert.deepEqual(
      await openData(home, opened.result.project).read(),
      goesOn ? ["old", "old"] : [undefined, undefined],
    );
    // These are opened after "new", so this also shows that opening it took nothing from them.
    for (const [folder, before] of Object.entries(others)) {
      await assertHoldsProjectOf(home, folder, before);
    }
    const folders = (await listLocalProjects()).map(({ folderPath }) => path.basename(folderPath));
    // The found names are sorted and the expected ones are not: the keys of others have to stand
    // in alphabetical order and come after "new".
    assert.deepEqual(folders.sort(), ["new", ...Object.keys(others)]);
  });
}

test("a copy that gets its id back can be edited, and opened as a project of its own again", async (context) => {
  const home = await createTestHome(context);
  const { folderPath: original } = await addProject(home, "old", { id: SERVER_ID });
  const files = workflowFiles({ id: SERVER_ID, name: "Renamed" });
  const copy = await home.write("new", files);
  const { project } = await importLocalProjectFolder(copy, "own-project");
  // Differs from "old", so the end of the test can tell the copy's values from the original's.
  await openData(home, project).write("own");

  // Brings back the id that the import has taken out of package.json.
  await home.write("new", files);
  const { id, name, projectInfo } = project;
  const source = { path: "index.ts", content: `${files["index.ts"]}\n` };
  const packageFile = { path: "package.json", content: files["package.json"] };
  // Goes by the registered id, so editing works although the package.json names the original
  // again.
  await saveLocalProjectFiles(id, [packageFile, source], ["index.ts"]);
  await saveLocalProjectEnvConfig(id, { systemVars: [], customVars: [] });
  await updateLocalProjectInfo(id, { name, projectInfo });
  // None of the three changes above may take the id out of the file.
  assert.equal(JSON.parse(await readFile(`${copy}/package.json`, "utf8")).id, SERVER_ID);
  // What needs the dependencies is refused, however, since two folders claim one project. The
  // message names both.
  await assert.rejects(assertLocalProjectDependenciesAvailable(id), {
    message: `${copy} holds the same project as ${original}. Open the folder again, and choose what it is to be.`,
  });

  assert.equal((await openLocalWorkspaceDirectory(copy)).kind, "copy");
  // The second import finds the registration that the first one made, with its id and its values.
  const again = await importLocalProjectFolder(copy, "own-project");
  assert.equal(again.project.id, id);
  assert.deepEqual(await openData(home, again.project).read(), ["own", "own"]);
});

test("a copy that gets its id back replaces nothing of an original that left the list", async (context) => {
  const home = await createTestHome(context);
  const original = await home.write("old", workflowFiles({ id: SERVER_ID }));
  await importLocalProjectFolder(original);
  const copy = await home.write("new", workflowFiles({ id: SERVER_ID }));
  const { project } = await importLocalProjectFolder(copy, "own-project");
  // The original is registered under its package id. Its folder stays on disk.
  await removeLocalProjectRegistration(SERVER_ID);

  // The copy now bears an id that no project in the list has.
  await home.write("new", workflowFiles({ id: SERVER_ID }));
  // The free id is no reason to take it: the copy stays what it was chosen to be.
  assert.deepEqual(
    (await listLocalProjects()).map(({ id }) => id),
    [project.id],
  );
  // When the copy has left the list as well, the choice no longer holds, and the id in its
  // package.json counts.
  await removeLocalProjectRegistration(project.id);
  assert.equal((await importLocalProjectFolder(copy)).project.id, SERVER_ID);
});

test("a project can be renamed on a disk that numbers its folders anew", async (context) => {
  const home = await createTestHome(context);
  const { id, projectInfo } = await addProject(home, "old");
  const registry = await home.readRegistryFile();
  // readFolderKey joins two numbers, so this text fits no folder, like a key from before the disk
  // gave new numbers.
  registry.projects[id].folderKey = "former";
  await writeFile(home.registryFile, JSON.stringify(registry));
  // Changes the name in the project's data. The folder is still called "old", and is opened under
  // that name below.
  await updateLocalProjectInfo(id, { name: "new", projectInfo });
  await assertHoldsProjectOf(home, "old", "old");
});

test("a new project gets nothing of a deleted one on a disk that keeps no time of creation", async (context) => {
  // Kept because the mock has to call the real function.
  const { statSync } = fs;
  // It gives the number of a deleted folder to the next one.
  const sameFolder = { ino: 12n, birthtimeMs: 0n };
  // Each folder seems to have number 12 and no time of creation, so readFolderKey gives undefined.
  // A key made of the number alone would be 12 for both folders, and "new" would be taken for the
  // deleted "old".
  const look = context.mock.method(fs, "statSync", (folder: string) =>
    Object.assign(statSync(folder, { bigint: true }), sameFolder),
  );
  // Modules that import statSync by name see the mock only after this call. For the same reason it
  // is repeated when the mock is restored.
  syncBuiltinESMExports();
  context.after(() => {
    look.mock.restore();
    syncBuiltinESMExports();
  });
  const home = await createTestHome(context);
  const { folderPath } = await addProject(home, "old");
  await rm(folderPath, { recursive: true });
  await home.write("new", workflowFiles({ name: "new" }));
  await assertHoldsProjectOf(home, "new", undefined);
});

test("a copy of a built-in project has an id that no update replaces", async (context) => {
  const home = await createTestHome(context);
  // The catalog is shared by the whole process, so later tests would see the entry.
  context.after(() => configureBuiltinProjectRegistrationTypes([]));
  configureBuiltinProjectRegistrationTypes([
    { builtinId: "a", workflowId: BUILTIN_ID, projectType: "workflow" },
  ]);
  const folder = await home.write("copy", workflowFiles({ id: BUILTIN_ID }));
  const opened = await openLocalWorkspaceDirectory(folder);
  assert(opened.kind === "project");
  // The folder opens without a question, but the copied id isn't taken over as package id, nor as
  // the id of the registration.
  assert.equal(opened.result.project.packageId, null);
  assert.notEqual(opened.result.project.id, BUILTIN_ID);
});

test("a checkout in a new place begins with the list that was changed last", async (context) => {
  const home = await createTestHome(context);
  // The namespace is a setting of the process too, and goes back to the default.
  context.after(() => configureLocalProjectRegistryNamespace());
  // Registers one project under the namespace, then gives the registry file the time at which it
  // is to count as changed.
  const openIn = async (namespace: string, id: string, changedAt: Date) => {
    configureLocalProjectRegistryNamespace(namespace);
    await importLocalProjectFolder(await home.write(id, workflowFiles({ id })));
    const file = path.join(home.settings.userData, "local-project-registries", `${namespace}.json`);
    await utimes(file, changedAt, changedAt);
  };
  // The registry "second" is new and begins with the list of "first", so it holds a and b. c then
  // goes to "first" alone, whose file gets an earlier time than "second".
  await openIn("first", "a", new Date("2026-01-01"));
  await openIn("second", "b", new Date("2026-03-01"));
  await openIn("first", "c", new Date("2026-02-01"));
  // This name begins and ends like that of a registry, but the content is no valid JSON, so
  // "moved" must not begin with it.
  await home.write("user-data/local-project-registries", {
    "second.unreadable-2026-04-01.json": "{",
  });

  configureLocalProjectRegistryNamespace("moved");
  // The list of "second", without c. This also shows that the time of the file counts and not the
  // order of the writes.
  assert.deepEqual((await listLocalProjects()).map(({ id }) => id).sort(), ["a", "b"]);
});

test("a project that a colleague has published anew goes on under the id that git brings", async (context) => {
  const home = await createTestHome(context);
  const { id } = await addProject(home, "old", { id: SERVER_ID });
  const registry = await home.readRegistryFile();
  // Written straight into the registry, to see what becomes of the binding when the id changes.
  registry.projects[id].serverBinding = { projectId: id, serverUrl: "https://server.example" };
  await writeFile(home.registryFile, JSON.stringify(registry));

  // Goes to another id and back. Each time the former id is the one just left, and the present one
  // is not among them, so the list doesn't grow.
  for (const [next, former] of [
    [BUILTIN_ID, SERVER_ID],
    [SERVER_ID, BUILTIN_ID], // The branch before.
  ]) {
    await home.write("old", workflowFiles({ id: next }));
    const projects = await listLocalProjects();
    // The binding was made for the first id. It goes with that id and doesn't come back with it.
    assert.deepEqual(
      projects.map((project) => [project.id, project.formerIds, project.serverBinding]),
      [[next, [former], undefined]],
    );
    // The values were stored under the first id and must be found under both.
    assert.deepEqual(await openData(home, projects[0]!).read(), ["old", "old"]);
  }

  // This id is taken by a registered project, so "old" can't go on under it. It keeps its own id
  // and shows the problem.
  const other = "00000000-0000-4000-8000-000000000003";
  await addProject(home, "other", { id: other });
  await home.write("old", workflowFiles({ id: other }));
  const problem = `Workflow package id "${other}" does not match imported id "${SERVER_ID}".`;
  assert.deepEqual(
    (await listLocalProjects()).map((project) => [project.id, project.problem?.message]),
    [
      [other, undefined],
      [SERVER_ID, problem],
    ],
  );
  const folder = path.join(home.directory, "old");
  assert.equal((await openLocalWorkspaceDirectory(folder)).kind, "copy");
  const { project } = await importLocalProjectFolder(folder, "own-project");
  // The project gets back the package id that it had, not an empty one, which would cut it off
  // from its values.
  assert.deepEqual([project.id, project.packageId], [SERVER_ID, SERVER_ID]);
  assert.deepEqual(await openData(home, project).read(), ["old", "old"]);
});

test("such a project is edited and renamed also while a run keeps its former id", async (context) => {
  const home = await createTestHome(context);
  const { id, projectInfo } = await addProject(home, "old", { id: SERVER_ID });
  const { storedProjects } = home.settings;
  const { assertIdle } = storedProjects;
  // Stands for a run that hasn't ended. While this throws, the id must not change under it.
  storedProjects.assertIdle = () => assert.fail("A run waits for an answer.");
  const files = Object.entries(workflowFiles({ id: BUILTIN_ID }));
  await home.write("old", Object.fromEntries(files));

  const texts = files.map(([name, content]) => ({ path: name, content }));
  // The package.json has the next id already, while the project is still addressed by the former
  // one.
  await saveLocalProjectFiles(id, texts, ["index.ts"]);
  await updateLocalProjectInfo(id, { name: "New", projectInfo });
  // Listing changes nothing while the run waits, and doesn't fail either.
  assert.equal((await listLocalProjects())[0]!.id, SERVER_ID);
  storedProjects.assertIdle = assertIdle;
  // The next listing after the run takes over the id, and the name given meanwhile is kept.
  const [project] = await listLocalProjects();
  assert.deepEqual([project!.id, project!.name], [BUILTIN_ID, "New"]);
});

/** What is done to the `package.json` of a project of a server, and the reason that its card gives then. */
const EDITS: [what: string, edit: (packageJson: string) => string, problem?: string][] = [
  ["gets a byte order mark", (text) => `\uFEFF${text}`],
  ["has its id emptied", (text) => text.replace(SERVER_ID, "")],
  ["loses its id", (text) => text.replace(`"id":"${SERVER_ID}",`, "")],
  [
    "gets a version with two numbers",
    (text) => text.replace("1.0.0", "1.0"),
    'Workflow package version "1.0" must use x.y.z format.',
  ],
  ["gets a typo", (text) => text.replace("{", ""), "Workflow package.json is invalid JSON."],
  [
    "gets the id of another project",
    (text) => text.replace(SERVER_ID, BUILTIN_ID).replace("Demo", "Other"),
    `Workflow package id "${BUILTIN_ID}" does not match imported id "${SERVER_ID}".`,
  ],
];

// An edit with a problem has to be shown on the card. One without has to be borne through saving,
// opening and registering anew.
for (const [what, edit, problem] of EDITS) {
  test(`a package.json ${what}`, async (context) => {
    const home = await createTestHome(context);
    const files = workflowFiles({ id: SERVER_ID });
    const folder = await home.write("demo", files);
    await importLocalProjectFolder(folder);
    // Works on the text, since a byte order mark or a missing brace can't be expressed in an
    // object.
    const edited = edit(files["package.json"]);
    await home.write("demo", { "package.json": edited });

    const [project] = await listLocalProjects();
    assert.equal(project!.problem?.message, problem);
    // Holds for each edit, also where the file can't be parsed: the registered ids don't follow a
    // damaged file.
    assert.deepEqual([project!.id, project!.packageId], [SERVER_ID, SERVER_ID]);
    if (problem) return;
    const source = { path: "index.ts", content: `${files["index.ts"]}\n` };
    const packageFile = { path: "package.json", content: edited };
    await saveLocalProjectFiles(SERVER_ID, [packageFile, source], ["index.ts"]);
    assert.equal((await importLocalProjectFolder(folder)).project.id, SERVER_ID);
    // After this, where the edit took the id out of the file, the import has to get it from what
    // is remembered of the project.
    await removeLocalProjectRegistration(SERVER_ID);
    assert.equal((await importLocalProjectFolder(folder)).project.packageId, SERVER_ID);
    // None of the steps so far may write to package.json, not even to put the id back.
    assert.equal(await readFile(`${folder}/package.json`, "utf8"), edited);

    const { name, projectInfo } = project!;
    // Changing the project's data does write the file. The id is in it again, and a byte order
    // mark must be gone, because JSON.parse would refuse it.
    await updateLocalProjectInfo(SERVER_ID, { name, projectInfo });
    assert.equal(JSON.parse(await readFile(`${folder}/package.json`, "utf8")).id, SERVER_ID);
  });
}
