/*
 * Runs the registry against real files in a test home: most tests write `local-projects.json`,
 * read or change it through the public functions, then look at the records or at the file itself.
 * This works without a reset in between because the registry is read afresh on each call. The
 * namespace is different: it is state shared by the whole process, so tests that set it must clear
 * it again. The last test needs no files, as it only derives names from paths.
 */
import assert from "node:assert/strict";
import { hash } from "node:crypto";
import fsPromises, { readdir, readFile } from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import path from "node:path";
import { test } from "node:test";
import { createTestHome } from "../home.testing.ts";
import {
  configureLocalProjectRegistryNamespace,
  createDevelopmentRegistryNamespace,
  readRegistry,
  registryPath,
  resolveLocalProjectDataPaths,
  rewriteDeveloperAssistantLinkedProjectId,
  takeOverDevelopmentRegistry,
  updateRegistry,
} from "./index.ts";

const UUID = "0b5c5d3e-7f0a-4c1e-9a56-1d2f3a4b5c6d";
/**
 * Counts as a current record because it has the key `packageId`, even with null, and a known type.
 * It is therefore read without a look at its folder, which needn't exist.
 */
const RECORD = {
  id: "a",
  packageId: null,
  name: "A",
  version: "1.0.0",
  projectType: "workflow",
  folderPath: "/nowhere/a",
  dirty: false,
  importedAt: "2026-01-01T00:00:00.000Z",
  updatedAt: "2026-01-01T00:00:00.000Z",
};

test("a stored project is read by the rules of each field", async (context) => {
  const home = await createTestHome(context);
  const binding = (projectId: string, serverUrl: string) => ({ projectId, serverUrl });
  // The first object is laid over `RECORD`, the second names the fields to find afterwards.
  // Undefined in its place means that the record must be dropped.
  const cases: [stored: object, read: object | undefined][] = [
    [{}, { origin: "user", homeVisible: true, requiresLogin: false, packageId: null }],
    [{ name: 1 }, undefined],
    [{ dirty: undefined }, undefined],
    [{ packageId: "b c" }, { packageId: "a" }],
    [{ packageId: "b.c" }, { packageId: "b.c" }],
    [
      { origin: "system", builtinId: "x", dataNamespace: "y" },
      { origin: "user", builtinId: undefined },
    ],
    [
      { origin: "builtin", builtinId: "x" },
      { origin: "builtin", builtinId: "x" },
    ],
    [{ serverBinding: binding(UUID, "ftp://a") }, { serverBinding: undefined }],
    [{ serverBinding: binding("a", "https://a") }, { serverBinding: undefined }],
    [
      { serverBinding: binding(UUID, "HTTPS://Server.Example:443/") },
      { serverBinding: binding(UUID, "https://server.example") },
    ],
    [
      { assistantLinkedProjectIds: ["b", "a", "b", 1, "a b"] },
      { assistantLinkedProjectIds: ["a", "b"], assistantLinkedFolderIds: [] },
    ],
  ];
  for (const [stored, expected] of cases) {
    // `JSON.stringify` leaves out keys that are undefined, so the case with `dirty: undefined`
    // tests a missing field.
    await home.write("user-data", {
      "local-projects.json": JSON.stringify({ projects: { a: { ...RECORD, ...stored } } }),
    });
    const project = (await readRegistry()).projects.get("a");
    if (!expected) assert.equal(project, undefined, JSON.stringify(stored));
    else assert.partialDeepStrictEqual(project, expected);
  }
});

test("older registries are read, and brought up to date from the folders", async (context) => {
  const home = await createTestHome(context);
  // Without the key `packageId` a record counts as older, which makes the reader turn to the
  // project's folder.
  const { packageId: _, ...older } = RECORD;
  const folderPath = await home.write("project", {
    "package.json": JSON.stringify({
      id: "",
      name: "New name",
      version: "2.0.0",
      orvanta: { projectType: "kanban" },
    }),
    "index.html": "",
  });
  // There is no `projects` key, so the whole object is taken as the list of projects. The folder
  // of `gone` holds no package to read, so that record is left out.
  await home.write("user-data", {
    "local-projects.json": JSON.stringify({
      a: { ...older, folderPath },
      gone: { ...older, id: "gone" },
    }),
  });

  const { projects } = await readRegistry();
  assert.deepEqual([...projects.keys()], ["a"]);
  // Only the package id and the type come from the folder. The stored name "A" stays, although
  // `package.json` says "New name".
  assert.partialDeepStrictEqual(projects.get("a"), {
    name: "A",
    packageId: null,
    projectType: "kanban",
  });
  // No change was asked for: `readRegistry` itself has stored the migrated records, now under
  // `projects`.
  assert.partialDeepStrictEqual(await home.readRegistryFile(), {
    projects: { a: { packageId: null, projectType: "kanban" } },
    folders: {},
  });
});

test("changes that overlap don't undo each other", async (context) => {
  const home = await createTestHome(context);
  const ids = Array.from({ length: 20 }, (_, index) => `project-${index}`);
  await home.write("user-data", {
    "local-projects.json": JSON.stringify({ projects: { a: RECORD } }),
  });
  // One change fails on purpose, and `Promise.all` would reject without waiting for the others.
  const results = await Promise.allSettled(
    ids.map((id, index) =>
      updateRegistry(async ({ projects }) => {
        // Gives way in the middle of a change. Without the queue, others could start from the same
        // old state, and the last one to write would undo the rest.
        await Promise.resolve();
        // The error comes before anything is written, so `project-5` leaves no trace, and the
        // changes behind it must still run.
        if (index === 5) throw new Error("refused");
        projects.set(id, { ...projects.get("a")!, id });
      }),
    ),
  );
  assert.equal(results.filter(({ status }) => status === "rejected").length, 1);
  const stored = Object.keys((await home.readRegistryFile()).projects);
  // "a" and 19 of the 20 new ids, in the order of the calls, since changes run in turn.
  assert.deepEqual(stored, ["a", ...ids.filter((_, index) => index !== 5)]);
});

test("a broken registry reads as empty and is kept aside when a new one is written", async (context) => {
  const home = await createTestHome(context);
  const folder = await home.write("user-data", { "local-projects.json": '{"projects": {' });
  context.mock.method(console, "warn", () => {});
  assert.equal((await readRegistry()).projects.size, 0);
  // A change that alters nothing writes nothing, so the broken file is still in its place and no
  // second one appears.
  await updateRegistry(() => {});
  assert.deepEqual(await readdir(folder), ["local-projects.json"]);

  await updateRegistry(({ folders }) => {
    folders.set("f", {
      id: "f",
      name: "F",
      folderPath: "/f",
      dirty: false,
      importedAt: "",
      updatedAt: "",
      appCard: { iconColor: "#ffffff", iconBackgroundColor: "#000000" },
      available: true,
    });
  });
  // The name holds the time at which the file was set aside, so it can only be matched by pattern.
  const aside = (await readdir(folder)).find((name) =>
    /^local-projects\.unreadable-.*\.json$/.test(name),
  );
  assert.equal(await readFile(path.join(folder, aside!), "utf8"), '{"projects": {');
  assert.deepEqual(Object.keys((await home.readRegistryFile()).folders), ["f"]);
});

test("a registry that can't be read for a moment is neither empty nor replaced", async (context) => {
  const home = await createTestHome(context);
  const text = JSON.stringify({ projects: { a: RECORD } });
  await home.write("user-data", { "local-projects.json": text });
  // Any code but ENOENT must surface as an error. Taken for a missing file, it would give an empty
  // registry, and the next change would write that over the real one.
  const failure = Object.assign(new Error("EMFILE: too many open files"), { code: "EMFILE" });
  const read = context.mock.method(fsPromises, "readFile", () => Promise.reject(failure));
  // Named imports of built-in modules, like those in `registry-file.ts`, don't see the mock until
  // this call brings them up to date. The same is needed after `restore`.
  syncBuiltinESMExports();
  context.after(syncBuiltinESMExports);
  const changed = updateRegistry(({ projects }) => void projects.set("b", projects.get("a")!));
  await assert.rejects(changed, /EMFILE/);
  await assert.rejects(readRegistry(), /EMFILE/);

  read.mock.restore();
  syncBuiltinESMExports();
  // The refused change must have left the file exactly as it was.
  assert.equal(await readFile(home.registryFile, "utf8"), text);
  assert.deepEqual([...(await readRegistry()).projects.keys()], ["a"]);
});

test("a namespace has a registry of its own, which starts as a copy", async (context) => {
  const home = await createTestHome(context);
  // Called without a value, this returns to the default registry, which later tests expect.
  context.after(() => configureLocalProjectRegistryNamespace());
  await home.write("user-data", {
    "local-projects.json": JSON.stringify({ projects: { a: RECORD } }),
  });

  const namespace = createDevelopmentRegistryNamespace("/home/mia/ my (checkout)! ");
  // The last part of the path gives the readable half, with its blanks and signs reduced to single
  // hyphens, and 12 hex digits follow. A name with no usable character becomes "checkout", as the
  // next line checks.
  assert.match(namespace, /^my-checkout-[0-9a-f]{12}$/);
  assert.match(createDevelopmentRegistryNamespace("/home/mia/项目"), /^checkout-[0-9a-f]{12}$/);
  configureLocalProjectRegistryNamespace(` ${namespace} `);
  // The check comes before the assignment, so the refused value leaves the earlier namespace in
  // force for the steps below.
  assert.throws(() => configureLocalProjectRegistryNamespace("a/b"), {
    message: 'Invalid local project registry namespace "a/b".',
  });

  // The first access copies the default registry, "a" included, and the deletion then touches the
  // copy alone. The default file still lists "a" at the end.
  await updateRegistry(({ projects }) => void projects.delete("a"));
  assert.equal(path.basename(registryPath()), `${namespace}.json`);
  assert.equal((await readRegistry()).projects.size, 0);
  assert.deepEqual(Object.keys((await home.readRegistryFile()).projects), ["a"]);
});

test("a checkout has one registry, however its path is written", async (context) => {
  const home = await createTestHome(context);
  context.after(() => configureLocalProjectRegistryNamespace());
  const ignoresCapitals = process.platform === "win32";
  // The accent is a character of its own here, and NFC joins it with the letter: two spellings of
  // one name. On Windows the spellings differ in capitals instead.
  const checkout = await home.write(ignoresCapitals ? "Cafe" : "Cafe\u0301", {});
  const other = ignoresCapitals ? checkout.toUpperCase() : checkout.normalize("NFC");
  const namespace = createDevelopmentRegistryNamespace(checkout);
  assert.equal(createDevelopmentRegistryNamespace(other), namespace);

  // A file name made from the path exactly as written, so it depends on the spelling.
  const former = `Cafe-${hash("sha256", checkout).slice(0, 12)}.json`;
  const userData = await home.write("user-data", {
    [`local-project-registries/${former}`]: JSON.stringify({ projects: { a: RECORD } }),
  });
  configureLocalProjectRegistryNamespace(namespace);
  takeOverDevelopmentRegistry(userData, checkout);
  await updateRegistry(({ projects }) => void projects.set("b", projects.get("a")!));
  // The second call comes after "b" was added and must not bring back the former state, which
  // holds only "a".
  takeOverDevelopmentRegistry(userData, checkout);
  assert.deepEqual([...(await readRegistry()).projects.keys()], ["a", "b"]);
});

test("links follow a project whose id changes", async (context) => {
  const home = await createTestHome(context);
  const linked = { ...RECORD, assistantLinkedProjectIds: ["a", "b", "c"] };
  await home.write("user-data", {
    "local-projects.json": JSON.stringify({ projects: { a: RECORD, z: linked } }),
  });
  // The links of `z` become ["c", "b", "c"] at first, and normalizing them leaves ["b", "c"]. The
  // project "a" itself keeps its id, as only links are rewritten.
  await updateRegistry((registry) => rewriteDeveloperAssistantLinkedProjectId(registry, "a", "c"));
  const { projects } = await home.readRegistryFile();
  assert.deepEqual(projects.z.assistantLinkedProjectIds, ["b", "c"]);
});

test("data follows the folder, and a built-in project's its name", () => {
  const segment = (folder: string, namespace?: string) =>
    resolveLocalProjectDataPaths("/data", folder, namespace).persistentValueWorkflowName;
  assert.match(segment("/a/my project"), /^my_project-[0-9a-f]{64}$/);
  assert.notEqual(segment("/a/my project"), segment("/b/my project"));
  // The path is resolved first, so detours and a slash at the end make no difference.
  assert.equal(segment("/a/x/../my project/"), segment("/a/my project"));
  // With a namespace the name holds no hash of the folder, so the data stays the same wherever the
  // project lies.
  assert.equal(
    segment("/a", " builtin-developer-assistant "),
    "namespace-builtin-developer-assistant",
  );
  assert.throws(() => segment("/a", "../x"), {
    message: 'Invalid local project data namespace "../x".',
  });
});
