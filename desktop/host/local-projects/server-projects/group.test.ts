/*
 * Runs project groups and single projects through the public functions in a fresh test home, then
 * looks at the returned results, the folders on disk and the registry. The groups come from the
 * fixtures in `group.testing.ts`, changed in one respect per case. Downloads are expected to keep
 * the server's ids and copies to get new ones, and a refused group must leave folders and registry
 * as they were.
 */
import assert from "node:assert/strict";
import { mkdir, readdir, readFile, rm } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import {
  importLocalProjectFolder,
  listLocalProjects,
  materializeServerProject,
  materializeServerProjectGroup,
  type ServerProjectGroup,
} from "../index.ts";
import { createTestHome, workflowFiles } from "../home.testing.ts";
import {
  BOARD_ID,
  createBoard,
  createMember,
  createSource,
  createTestGroup,
  SOURCE_ID,
} from "./group.testing.ts";

// Downloads the same group twice, with the dependency's folder deleted in between, to cover both a
// first arrival and a partly present group.
test("a downloaded board comes with what it reads, under the ids of the server", async (context) => {
  const home = await createTestHome(context);
  const parent = path.join(home.directory, "documents/workflow-projects");
  // The group names no preferred parent, so the projects go to the default folder. The fixture's "
  // My board " is expected trimmed and its server address without the final slash. The board's
  // folder takes the target name, while the dependency's takes its id.
  const group = await materializeServerProjectGroup(createTestGroup());
  assert.equal(group.complete, true);
  assert.deepEqual(
    group.projects.map(({ alreadyAvailable, result: { project } }) => [
      alreadyAvailable,
      project.id,
      project.name,
      project.folderPath,
      project.serverBinding,
    ]),
    [
      [BOARD_ID, "My board", "board"],
      [SOURCE_ID, "The dependency", SOURCE_ID],
    ].map(([projectId, name, folder]) => [
      false,
      projectId,
      name,
      path.join(parent, folder!),
      { projectId, serverUrl: "https://server.example" },
    ]),
  );
  assert.deepEqual((await readdir(parent)).sort(), [SOURCE_ID, "board"]);

  // What is here already stays as it is; what was deleted comes anew.
  await rm(path.join(parent, SOURCE_ID), { recursive: true });
  // The new display name has no effect, because the board is still present and is not written
  // again. Only the dependency, whose folder is gone, arrives anew.
  const again = await materializeServerProjectGroup(createTestGroup({ displayName: "Other" }));
  assert.deepEqual(
    again.projects.map(({ alreadyAvailable, result }) => [alreadyAvailable, result.project.name]),
    [
      [true, "My board"],
      [false, "The dependency"],
    ],
  );
  // The dependency that came back must take the place of its old record; a second record would
  // make this three.
  assert.equal((await listLocalProjects()).length, 2);
});

// The lock still promises the source "numbers", but neither the group nor the machine has its
// project. A download accepts that and reports it.
test("a group without one of its projects is there, and says what is missing", async (context) => {
  await createTestHome(context);
  const group = createTestGroup({ projects: [createBoard()] });
  const { root, complete, missingDependencySourceIds } = await materializeServerProjectGroup(group);
  assert.deepEqual(
    [root.project.id, complete, missingDependencySourceIds],
    [BOARD_ID, false, ["numbers"]],
  );
});

test("a copied board reads the copies of its sources", async (context) => {
  await createTestHome(context);
  const { root, projects } = await materializeServerProjectGroup(createTestGroup({ mode: "copy" }));
  const source = projects[1]!.result.project;
  const packageJson = JSON.parse(
    await readFile(path.join(root.project.folderPath, "package.json"), "utf8"),
  );
  assert.equal(packageJson.id, root.project.id);
  // The link in the board's package must follow the new id of the copied source, not `SOURCE_ID`.
  assert.equal(packageJson.orvanta.kanban.dataSources[0].projectId, source.id);
  assert.equal(path.basename(source.folderPath), source.id);
  // Four different ids show that both copies got fresh ones and that these also differ from each
  // other.
  assert.equal(new Set([root.project.id, source.id, BOARD_ID, SOURCE_ID]).size, 4);
  // A copy is independent of the server, so neither project is bound to it.
  assert.deepEqual([root.project.serverBinding, source.serverBinding], [undefined, undefined]);

  // Copies that come at the same time find places of their own.
  const copy = () => materializeServerProjectGroup(createTestGroup({ mode: "copy" }));
  // All three boards want the folder "board", which the first copy has already taken. Three more
  // groups of two projects and the two from before make eight.
  await Promise.all([copy(), copy(), copy()]);
  assert.equal((await listLocalProjects()).length, 8);
});

// The package has no `kanban` section, so there are no data sources to rewrite and its text passes
// through that step unchanged. The dependency list has to be empty to match.
test("a board that reads no other project can be copied", async (context) => {
  await createTestHome(context);
  const packageJson = { id: BOARD_ID, name: "Board", version: "1.0.0" };
  const orvanta = { projectType: "kanban" };
  const projects = [createBoard({ "package.json": JSON.stringify({ ...packageJson, orvanta }) })];
  const group = createTestGroup({ mode: "copy", projects, dependencies: [] });
  const { root, complete } = await materializeServerProjectGroup(group);
  assert.deepEqual([root.project.projectType, complete], ["kanban", true]);
});

// Each case changes a valid group in one place and names the key it must fail with, without the
// prefix `projectGroup`. One group that passes the checks but can't be written follows at the end.
test("a group in which anything is wrong leaves nothing behind", async (context) => {
  const home = await createTestHome(context);
  // An unrelated project is registered beforehand, so that the comparison at the end would also
  // notice damage to records outside the group.
  await importLocalProjectFolder(await home.write("mine", workflowFiles()));
  const registry = await home.readRegistryFile();
  const [lock] = createTestGroup().dependencies as Record<string, unknown>[];
  const board = createBoard();
  // The files are good but the hash is not theirs. The path case reuses this member and still
  // expects the path error, so it also fixes that paths are checked before hashes.
  const tampered = { ...createSource(), sourceHash: "0".repeat(64) };
  // `createSource` hashes the changed files again, so the member agrees with itself, while the
  // lock of the group keeps the old hash. That is why an added "more.ts" is reported as an
  // unpinned dependency and not as a hash mismatch.
  const sourceIn = (files: Record<string, string>) => ({ projects: [board, createSource(files)] });
  const cases: [key: string, change: Partial<ServerProjectGroup>][] = [
    ["RootProjectIdInvalid", { rootProjectId: "board" }],
    ["RootProjectMismatch", { rootProjectId: SOURCE_ID }],
    ["TargetDirectoryInvalid", { targetDirectoryName: ".." }],
    ["DisplayNameRequired", { displayName: " " }],
    ["ServerUrlInvalid", { serverUrl: "file:///" }],
    ["SourceIdInvalidOrDuplicated", { projects: [board, createSource(), createSource()] }],
    [
      "FilePathInvalid",
      { projects: [board, { ...tampered, files: [{ path: "../a", content: "" }] }] },
    ],
    ["DuplicateFilePath", sourceIn({ "Index.ts": "" })],
    ["ForbiddenHostData", sourceIn({ ".ENV.local": "" })],
    ["PackageInvalid", sourceIn({ "package.json": "{}" })],
    [
      "ProjectTypeMismatch",
      {
        projects: [
          board,
          createMember(
            { projectId: SOURCE_ID, role: "dependency" },
            Object.fromEntries(
              board.files.map(({ path, content }) => [path, content.replace(BOARD_ID, SOURCE_ID)]),
            ),
          ),
        ],
      },
    ],
    ["SourceHashMismatch", { projects: [board, tampered] }],
    ["RootSourceIdForbidden", { projects: [{ ...board, sourceId: "numbers" }] }],
    ["RootVersionMismatch", { rootVersion: "1.0.1" }],
    ["UndeclaredPinnedDependency", sourceIn({ "more.ts": "" })],
    ["DependencyLockMismatch", { dependencies: [{ ...lock, keyPrefixes: ["b", "a"] }] }],
    ["CopyMissingIncludedSource", { mode: "copy", projects: [board] }],
    // Found when the places are chosen, and when the files are written.
    ["SameLocalDirectory", { targetDirectoryName: SOURCE_ID }],
  ];
  for (const [key, change] of cases) {
    await assert.rejects(materializeServerProjectGroup(createTestGroup(change)), (error: any) => {
      // The stack is the assertion's message, so a case that fails with another error shows where
      // that error arose.
      assert.equal(error.orvantaI18n?.key, `projectGroup${key}`, error.stack);
      return true;
    });
  }
  // "index.html/a" needs a folder where the board already has the file "index.html", so this group
  // passes the checks and fails only while writing. The error comes from the disk and has no
  // localized key, as the handler that adds one is not involved here.
  const unwritable = createBoard({ "index.html/a": "" });
  await assert.rejects(
    materializeServerProjectGroup(createTestGroup({ projects: [createSource(), unwritable] })),
    /^Error: (?:EEXIST|ENOTDIR)/,
  );
  // Covers the refused groups and the failed write together: no folder may remain, and the
  // registry must equal the one read at the start.
  assert.deepEqual(await readdir(path.join(home.directory, "documents/workflow-projects")), []);
  assert.deepEqual(await home.readRegistryFile(), registry);
});

// Downloads one project, tries the same download again, and then copies it from the same input.
test("a single project comes only once", async (context) => {
  const home = await createTestHome(context);
  const input = {
    mode: "download" as const,
    sourceProjectId: SOURCE_ID,
    targetDirectoryName: "source",
    displayName: "Source",
    serverUrl: "https://server.example",
    preferredParentDir: path.join(home.directory, "chosen"),
    files: createSource().files,
  };
  // Sent as base64 but text by its name; it is expected back below as the plain text "# A".
  input.files.push({ path: "notes.md", content: "IyBB", encoding: "base64" });
  // Occupies the wanted folder name, so the project has to settle for "source-" and a suffix.
  await mkdir(path.join(input.preferredParentDir, "source"), { recursive: true });
  const { project, files } = await materializeServerProject(input);
  assert.match(path.relative(input.preferredParentDir, project.folderPath), /^source-[0-9a-z]+$/);
  assert.equal(files.find((file) => file.path === "notes.md")!.content, "# A");
  await assert.rejects(materializeServerProject(input), {
    message: `Local project "${SOURCE_ID}" already exists.`,
  });
  // The id that blocked the second download does not block a copy, which gets an id of its own and
  // no server binding.
  const copy = await materializeServerProject({ ...input, mode: "copy" });
  assert.notEqual(copy.project.id, SOURCE_ID);
  assert.equal(copy.project.serverBinding, undefined);
});
