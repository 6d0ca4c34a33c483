/*
 * Saves and replaces the files of imported projects, then compares what lies in the folder, in the
 * registry and in the answers. Each test makes a home of its own and imports a project there
 * first, because the calls find a project by its id. Changes by another program are played by
 * writing to the folder again after the import. One test kills a child process halfway through a
 * replacement and has this process repair what is left.
 */
import assert from "node:assert/strict";
import { spawnSync } from "node:child_process";
import { chmod, readdir, readFile, rename, rm, stat, symlink } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { canLink } from "@orvanta/testing/folders";
import {
  finishInterruptedProjectChanges,
  importLocalProjectFolder,
  readLocalProjectEnvConfig,
  readLocalProjectFiles,
  replaceLocalProjectFiles,
  resolveLocalWorkspaceTarget,
  saveLocalProjectEnvConfig,
  saveLocalProjectFiles,
} from "./index.ts";
import { createTestHome, workflowFiles, type TestHome } from "./home.testing.ts";

const PACKAGE = { id: "demo" };

async function importProject(home: TestHome, files: Record<string, string>): Promise<string> {
  const folder = await home.write("demo", { ...workflowFiles(PACKAGE), ...files });
  await importLocalProjectFolder(folder);
  return folder;
}

function asList(files: Record<string, string>) {
  return Object.entries(files).map(([path, content]) => ({ path, content }));
}

test("saving writes the given files, or none of them", async (context) => {
  if (!canLink) return context.skip();
  const home = await createTestHome(context);
  const folder = await importProject(home, { "run.sh": "old", "other.md": "" });
  // The mode is checked again after the save, which must give the file new content without losing
  // its execute bits.
  await chmod(path.join(folder, "run.sh"), 0o775);
  // The link leads back to the home, so linked/demo/run.sh is the project's own run.sh by another
  // way. It is refused for its path, though the content given is what the file already holds.
  await symlink(home.directory, path.join(folder, "linked"));

  const saved = asList({ ...workflowFiles(PACKAGE), "run.sh": "new", "./src/a.ts": "a" });
  // Dropping the first file takes package.json away. Three of these four lists carry the new
  // run.sh, so a write made before the checks would show.
  const refusals: [files: typeof saved, message: string][] = [
    [saved.slice(1), "Workflow package must contain package.json."],
    [
      asList(workflowFiles({ id: "x" })),
      'Workflow package id "x" does not match imported id "demo".',
    ],
    [[...saved, { path: "../x", content: "" }], 'Invalid workflow file path "../x".'],
    [
      [...saved, { path: "linked/demo/run.sh", content: "old" }],
      "Workspace file path linked/demo/run.sh must not contain symbolic links.",
    ],
  ];
  for (const [files, message] of refusals) {
    await assert.rejects(saveLocalProjectFiles("demo", files), { message });
  }
  assert.equal(await readFile(path.join(folder, "run.sh"), "utf8"), "old");

  const { project, entries } = await saveLocalProjectFiles("demo", saved);
  assert.deepEqual(
    entries.map((entry) => entry.path),
    ["index.ts", "other.md", "package.json", "run.sh", "src/a.ts"],
  );
  assert.equal((await stat(path.join(folder, "run.sh"))).mode & 0o777, 0o775);
  assert.equal((await home.readRegistryFile()).projects.demo.updatedAt, project.updatedAt);

  // The folder is looked for before anything is written, since writing could otherwise create it
  // again at the old path with just the saved files.
  await rename(folder, `${folder}-elsewhere`);
  await assert.rejects(saveLocalProjectFiles("demo", saved), /folder .+ is missing/);
  await assert.rejects(stat(folder));
});

test("saving what has changed leaves the others as they lie in the folder, and counts them", async (context) => {
  const home = await createTestHome(context);
  const given = workflowFiles(PACKAGE, "");
  const folder = await importProject(home, { ...given, "a.md": "old" });
  // Plays another program: package.json gets a version and chat.ts appears, and neither change is
  // in the list saved below.
  await home.write("demo", {
    "package.json": JSON.stringify({ ...JSON.parse(given["package.json"]), version: "2.0.0" }),
    "chat.ts": '({ projectType: "conversation" })',
  });
  const { project, files } = await saveLocalProjectFiles(
    "demo",
    asList({ ...given, "a.md": "new" }),
    ["a.md"],
  );
  // The type comes from chat.ts, which was not sent: the save reads sources it was not given from
  // the folder.
  assert.equal(project.projectType, "conversation");
  assert.equal(files.find((file) => file.path === "a.md")!.content, "new");
  const added = asList({ ...given, "node_modules/b.md": "", "b.md": "new" });
  const { entries } = await saveLocalProjectFiles("demo", added, ["node_modules/b.md", "b.md"]);
  assert.deepEqual(
    entries.map((entry) => entry.path),
    ["a.md", "b.md", "chat.ts", "index.ts", "package.json"],
  );
  // The list held a package.json without this version. As it was not named as changed, the newer
  // one in the folder was not overwritten.
  assert.match(await readFile(path.join(folder, "package.json"), "utf8"), /2\.0\.0/);

  const board = {
    "package.json": JSON.stringify({
      ...JSON.parse(given["package.json"]),
      id: "board",
      orvanta: { projectType: "kanban" },
    }),
  };
  // This is 1,048,577 characters, one more than 2 ** 20. The save takes note of the unsent page by
  // its path alone, with empty content, so its size can't stop a.md from being saved.
  const tooLarge = "x".repeat(2 ** 20 + 1);
  await importLocalProjectFolder(
    await home.write("board", { ...board, "index.html": tooLarge, "a.md": "old" }),
  );
  await saveLocalProjectFiles("board", asList({ ...board, "a.md": "new" }), ["a.md"]);
  assert.equal(await readFile(path.join(home.directory, "board", "a.md"), "utf8"), "new");
});

test("what a merge has left with conflicts is mended file by file", async (context) => {
  const home = await createTestHome(context);
  const given = workflowFiles(PACKAGE);
  const folder = await importProject(home, { "a.md": "old" });
  const conflict = `<<<<<<< HEAD\n${given["package.json"]}`;
  await home.write("demo", { "package.json": conflict });
  const save = (packageText: string, ...changedPaths: string[]) => {
    const files = { ...given, "package.json": packageText, "a.md": "new" };
    return saveLocalProjectFiles("demo", asList(files), changedPaths);
  };
  // The package is broken both in the list and in the folder. Because the folder was invalid
  // already, the error is dropped, a.md is written and the record keeps what it knew.
  await save(conflict, "a.md");
  assert.equal(await readFile(path.join(folder, "a.md"), "utf8"), "new");
  const target = await resolveLocalWorkspaceTarget({ kind: "project", projectId: "demo" });
  assert.equal(target.folderPath, folder);

  // Order matters: once this has mended package.json, the folder holds a valid project again, and
  // the conflict text that was tolerated above is refused.
  await save(given["package.json"], "package.json");
  await assert.rejects(save(conflict, "package.json"), /package\.json is invalid JSON/);
});

test("a package that has no id may be given one, and the project goes on under it", async (context) => {
  const home = await createTestHome(context);
  const { project } = await importLocalProjectFolder(await home.write("demo", workflowFiles()));
  // With no package id on record, the save expects no particular one. Its answer still has the old
  // project id; the read that follows moves the project to own.id.
  const saved = await saveLocalProjectFiles(project.id, asList(workflowFiles({ id: "own.id" })));
  assert.equal(saved.project.id, project.id);
  const found = await readLocalProjectFiles(project.id);
  assert.deepEqual([found.project.id, found.project.packageId], ["own.id", "own.id"]);
});

const OLD_FILES = {
  "old/a.txt": "old",
  ".env": "A=1",
  ".env.example": "A=",
  "node_modules/x/package.json": "{}",
};

test("replacing keeps what belongs to no project", async (context) => {
  const home = await createTestHome(context);
  const folder = await importProject(home, OLD_FILES);
  // The folder old becomes a file of the same name, so it must be out of the way first. The new
  // y.js joins what node_modules/x already holds.
  const { entries } = await replaceLocalProjectFiles("demo", [
    ...asList({ ...workflowFiles(PACKAGE), old: "now a file", "node_modules/x/y.js": "y" }),
    { path: "image.png", content: "AAEC", encoding: "base64" },
  ]);
  assert.deepEqual(
    entries.map(({ path, preview }) => `${path} ${preview}`),
    ["image.png binary", "index.ts text", "old text", "package.json text"],
  );
  // AAEC is base64 for the bytes 0, 1 and 2, so the content was decoded before it was written.
  assert.deepEqual(await readFile(path.join(folder, "image.png")), Buffer.of(0, 1, 2));
  assert.equal(await readFile(path.join(folder, ".env"), "utf8"), "A=1");
  assert.deepEqual((await readdir(path.join(folder, "node_modules/x"))).sort(), [
    "package.json",
    "y.js",
  ]);
  assert.deepEqual((await readdir(home.directory)).sort(), ["demo", "user-data"]);
});

test("a project gets its old files back when the process is killed between them and the new ones", async (context) => {
  const home = await createTestHome(context);
  const folder = await importProject(home, OLD_FILES);
  // The child works on the same registry, so its replacement is noted there. It counts renames
  // with .orvanta- in a path and dies before the fifth: index.ts, old and package.json are out by
  // then, and one new entry is in.
  const userData = path.join(home.directory, "user-data");
  // Three entries leave, and then three arrive, of which the last two never do.
  const script = `
    import fs from "node:fs";
    import { syncBuiltinESMExports } from "node:module";
    import { configureLocalProjects, replaceLocalProjectFiles } from ${JSON.stringify(import.meta.resolve("./index.ts"))};
    const { renameSync } = fs;
    let moves = 0;
    fs.renameSync = (from, to) => {
      if ((from + to).includes(".orvanta-") && (moves += 1) === 5) process.kill(process.pid, "SIGKILL");
      renameSync(from, to);
    };
    syncBuiltinESMExports();
    configureLocalProjects({ userData: ${JSON.stringify(userData)}, documents: "" });
    await replaceLocalProjectFiles("demo", ${JSON.stringify(asList({ ...workflowFiles(PACKAGE), new: "" }))});`;
  const { signal, status } = spawnSync(process.execPath, ["--input-type=module", "-e", script]);
  assert.equal(signal ?? status, process.platform === "win32" ? 1 : "SIGKILL");
  assert.equal((await readdir(home.directory)).length, 3);

  // Goes by the replacement still on record and strikes it off once the files are back, so the
  // registry below has no key for it.
  await finishInterruptedProjectChanges();
  assert.deepEqual((await readdir(folder)).sort(), [
    ".env",
    ".env.example",
    "index.ts",
    "node_modules",
    "old",
    "package.json",
  ]);
  assert.equal(await readFile(path.join(folder, "old/a.txt"), "utf8"), "old");
  assert.deepEqual((await readdir(home.directory)).sort(), ["demo", "user-data"]);
  assert.deepEqual(Object.keys(await home.readRegistryFile()), ["projects", "folders"]);
});

test("the environment shows both files and saves the user's own", async (context) => {
  const home = await createTestHome(context);
  const folder = await importProject(home, {
    ".env.example": "REGION=eu\nTOKEN=\nKEY=\nPORT=1 # note",
    ".env": "export KEY=abc\nREGION=us\nOWN=1 # note\n",
  });
  const { customVars, ...config } = await readLocalProjectEnvConfig("demo");
  assert.deepEqual(config, {
    workflowId: "demo",
    workflowName: "Demo",
    target: "dev",
    resolvedTarget: "dev",
    systemVars: [],
  });
  // Rows are sorted by key. KEY is missing because .env exports it, and a note after # is no part
  // of a value. PORT is suggested, as it has an example value but no line in .env; TOKEN's example
  // is empty.
  assert.deepEqual(customVars, [
    { key: "OWN", value: "1", source: "custom" },
    {
      key: "PORT",
      value: "1",
      source: "custom",
      placeholder: "example: 1",
      exampleValue: "1",
      isSuggested: true,
    },
    {
      key: "REGION",
      value: "us",
      source: "custom",
      placeholder: "example: eu",
      exampleValue: "eu",
    },
    { key: "TOKEN", value: "", source: "custom", placeholder: "example: ", exampleValue: "" },
  ]);

  const save = (rows: { key: string; value: string }[]) =>
    saveLocalProjectEnvConfig("demo", { systemVars: [], customVars: rows });
  await assert.rejects(save([{ key: "A-B", value: "" }]), {
    message: 'Invalid environment variable name "A-B".',
  });
  const json = '{"k":"v"}';
  // The quotes in the JSON text must survive writing and reading. The row without a name is
  // dropped, even though its value is a space.
  await save([...customVars, { key: "JSON", value: json }, { key: "", value: " " }]);
  const saved = (await readLocalProjectEnvConfig("demo")).customVars;
  assert.equal(saved.find(({ key }) => key === "JSON")?.value, json);
  // Lines with unchanged values stay as they were, export and note included. New names follow at
  // the end, sorted: JSON, PORT, TOKEN.
  assert.equal(
    await readFile(path.join(folder, ".env"), "utf8"),
    'export KEY=abc\nREGION=us\nOWN=1 # note\nJSON="{\\"k\\":\\"v\\"}"\nPORT=1\nTOKEN=\n',
  );

  // The dialog stays open while another program writes the file, too.
  await home.write("demo", { ".env": "A=1\nB=1\nC=1\nD=1\nE=1\n", ".env.example": "F=1\nG=1" });
  const shownVars = (await readLocalProjectEnvConfig("demo")).customVars;
  await home.write("demo", { ".env": "A=2\nB=2\nC=2\nE=1\nexport F=2\nNEW=2\n" });
  const edited = { A: "3", C: "1", D: "1", E: "1", F: "1", G: "1" };
  const rows = Object.entries(edited).map(([key, value]) => ({ key, value }));
  await saveLocalProjectEnvConfig("demo", { systemVars: [], customVars: rows, shownVars });
  // The user's own edits win: A is 3, not 2, and B is gone. Rows left as shown follow the file, so
  // C stays 2 and D stays away. NEW was not shown and is kept, as is the exported F. G came from
  // the example and had no line yet, so it is added.
  assert.equal(
    await readFile(path.join(folder, ".env"), "utf8"),
    "A=3\nC=2\nE=1\nexport F=2\nNEW=2\nG=1\n",
  );

  const file = path.join(folder, ".env");
  await rm(file);
  // With no .env there, the save creates one that its owner alone may read and write.
  await save(rows);
  if (process.platform !== "win32") assert.equal((await stat(file)).mode & 0o777, 0o600);
});
