/*
 * Checks how projects are registered, listed, read, sent to the page and made ready for a run or
 * an upload, all on real folders in a test home. Most tests write a folder, import it and then
 * change files behind the host's back to see what the next read makes of them. File times matter
 * in several: they order the list, and tell whether texts and facts read earlier still hold. Tests
 * that need symbolic links skip themselves, or their last part, where none can be made.
 */
import assert from "node:assert/strict";
import {
  mkdir,
  readdir,
  readFile,
  rename,
  symlink,
  truncate,
  utimes,
  writeFile,
} from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { canLink } from "@orvanta/testing/folders";
import {
  assertLocalProjectDependenciesAvailable,
  importLocalProjectFolder,
  inspectLocalProjectUpload,
  listLocalProjects,
  readLocalProjectFiles,
  readLocalProjectReadmeAsset,
  readLocalProjectSummary,
  readWorkflowSourceFilesForTransfer,
  registerBuiltinProjectFolder,
  registerLocalProjectFolder,
  resolveCanonicalWorkspaceDirectory,
  saveLocalProjectFiles,
} from "./index.ts";
import { createTestHome, workflowFiles } from "./home.testing.ts";
import type { PageFiles } from "./types.ts";

test("a folder keeps its registration, however it is reached", async (context) => {
  if (!canLink) return context.skip();
  const home = await createTestHome(context);
  const folder = await home.write("demo", workflowFiles());
  const link = path.join(home.directory, "link");
  await symlink(folder, link);

  const first = (await importLocalProjectFolder(folder)).project;
  const again = (await importLocalProjectFolder(link)).project;
  // The package names no id yet, so the project gets a generated one of 36 characters.
  assert.match(first.id, /^[0-9a-f-]{36}$/);
  // Reached through the link, the folder is still the same project: id and import time stay, and
  // the path on record is the real one, not the link.
  assert.equal(again.id, first.id);
  assert.equal(again.importedAt, first.importedAt);
  assert.equal(again.folderPath, folder);

  // Once the package names an id itself, opening the folder again puts that in the place of the
  // generated one.
  await home.write("demo", workflowFiles({ id: "own.id" }));
  assert.equal((await importLocalProjectFolder(folder)).project.id, "own.id");
  // Null stands for a package that is expected to have no id, so one with an id is refused.
  await assert.rejects(registerLocalProjectFolder(folder, { expectedPackageId: null }), {
    message: 'Workflow package id "own.id" does not match imported id "".',
  });
});

test("only a real directory below the root can be opened", async (context) => {
  const home = await createTestHome(context);
  const folder = await home.write("demo", { file: "" });
  await assert.rejects(resolveCanonicalWorkspaceDirectory(path.join(folder, "file")), {
    message: "Local workspace path must be a directory.",
  });
  await assert.rejects(resolveCanonicalWorkspaceDirectory("/"), {
    message: "A filesystem root cannot be opened as a local workspace folder.",
  });
  // The error of the file system comes through unchanged, so callers can go by its code.
  await assert.rejects(resolveCanonicalWorkspaceDirectory(path.join(folder, "none")), {
    code: "ENOENT",
  });
});

test("a built-in project has the type of the catalog and can only be run and copied", async (context) => {
  const home = await createTestHome(context);
  const folder = await home.write("assistant", workflowFiles({ id: "assistant" }));
  const builtin = { builtinId: "a", projectType: "conversation", requiresLogin: true } as const;
  await registerBuiltinProjectFolder(folder, { ...builtin, dataNamespace: "builtin-a" });
  // Its folder is shown to the user, who may open it.
  await importLocalProjectFolder(folder);

  // Opening the folder as the user's own has changed nothing: type and data namespace are still
  // those given at the built-in registration.
  const [project] = await listLocalProjects();
  assert.equal(project!.dataNamespace, "builtin-a");
  assert.equal(project!.projectType, "conversation");
  // The rest is compared by its values, so a capability that is added later fails here until
  // somebody decides whether built-in projects have it.
  const { run, copy, ...others } = project!.capabilities;
  assert.deepEqual([run, copy, ...Object.values(others)], [true, true, false, false, false, false]);
  // Even an empty list of files is refused, as the capability counts and not what would be
  // written.
  await assert.rejects(saveLocalProjectFiles("assistant", []), {
    message:
      'Built-in project "Demo" does not allow editSource. Copy it to a user project before modifying it.',
  });
});

test("the list shows the latest edit first, and says which folders are gone", async (context) => {
  const home = await createTestHome(context);
  // The projects are imported one after another, so c is the newest. The last one is registered
  // too, but its path ends in `workspace/workflow/old`, and the list leaves out that layout.
  for (const name of ["a", "b", "c", "workspace/workflow/old"]) {
    await home.write(name, workflowFiles({ id: path.basename(name), name }));
    await importLocalProjectFolder(path.join(home.directory, name));
  }
  const listIds = async () => (await listLocalProjects()).map(({ id }) => id);
  assert.deepEqual(await listIds(), ["c", "b", "a"]);

  // A minute ahead, and so later than any time that the imports have left on record.
  const editedAt = new Date(Date.now() + 60_000);
  await home.write("a", { "notes.md": "", "image.png": Buffer.of(0) });
  // Nothing that b gets counts as an edit: an image is no text, and the other two aren't listed as
  // project files. So a, with its new notes, moves to the front, and b stays behind c.
  await home.write("b", { "image.png": Buffer.of(0), "node_modules/x.js": "", ".env": "" });
  for (const file of ["a/notes.md", "b/image.png", "b/node_modules/x.js", "b/.env"]) {
    await utimes(path.join(home.directory, file), editedAt, editedAt);
  }
  assert.deepEqual(await listIds(), ["a", "c", "b"]);
  const stored = (await home.readRegistryFile()).projects;
  // The list doesn't just show the new time, it also stores it. That keeps a in first place below,
  // when its folder can't be looked at.
  assert.equal(stored.a.updatedAt, editedAt.toISOString());

  await rename(path.join(home.directory, "a"), path.join(home.directory, "moved"));
  const message = `The folder ${path.join(home.directory, "a")} is missing. Put it back, or open it where it is now.`;
  const listProblems = async () =>
    (await listLocalProjects()).map(({ problem }) => problem?.message);
  assert.deepEqual(await listIds(), ["a", "c", "b"]);
  assert.deepEqual(await listProblems(), [message, undefined, undefined]);
  // Reading the one project fails with the message that the list merely shows beside it.
  await assert.rejects(readLocalProjectSummary("a"), { message });
  await rename(path.join(home.directory, "moved"), path.join(home.directory, "a"));
  assert.deepEqual(await listProblems(), [undefined, undefined, undefined]);

  if (!canLink) return;
  // What can't be read at the moment may be a project still.
  await rename(path.join(home.directory, "a"), path.join(home.directory, "moved"));
  // The link points to itself, so the system fails with an error other than "not found".
  // `isUnreadable` then keeps the project as it is on record.
  await symlink("a", path.join(home.directory, "a"));
  assert.deepEqual(await listIds(), ["a", "c", "b"]);
});

test("what sources tell is kept until one of them changes", async (context) => {
  const home = await createTestHome(context);
  const folder = await home.write("demo", workflowFiles({ id: "demo" }));
  const now = Date.now();
  context.mock.method(Date, "now", () => now + 10_000); // The sources have settled by then.
  await importLocalProjectFolder(folder);
  const readType = async () => (await readLocalProjectSummary("demo")).projectType;

  const factsFolder = path.join(home.directory, "user-data", "project-source-facts");
  // One project has been imported, so the folder holds the one file of facts that belongs to it.
  const [factsFile] = await readdir(factsFolder);
  const kept = await readFile(path.join(factsFolder, factsFile!), "utf8");
  // The stored facts now say something that the sources don't. An answer of "conversation" can
  // thus come from the stored file alone, which proves that the sources weren't read again.
  await writeFile(path.join(factsFolder, factsFile!), kept.replace("workflow", "conversation"));
  assert.equal(await readType(), "conversation");
  // The new file is empty and tells nothing itself; that the set of sources differs is enough to
  // have them read again.
  await home.write("demo", { "src/new.ts": "" });
  assert.equal(await readType(), "workflow");
});

test("files leave the host as text where they are text", async (context) => {
  if (!canLink) return context.skip();
  const home = await createTestHome(context);
  const limit = 1024 * 1024;
  // A file with a preview must be listed with just that one; a file without must not be listed at
  // all. In Latin-1, é is a single byte that is not valid UTF-8, so it counts as binary.
  // `full.txt` has exactly 1,048,576 bytes, and one more makes a file too large. `pyvenv.cfg`
  // takes its whole folder out of the list.
  const files: Record<string, [content: string | Buffer, preview?: string]> = {
    "bom.txt": ["\uFEFFtext", "text"],
    "zero.txt": ["a\0b", "binary"],
    "latin.txt": [Buffer.from("é", "latin1"), "binary"],
    "full.txt": ["x".repeat(limit), "text"],
    "large.txt": ["x".repeat(limit + 1), "too_large"],
    ".env.example": ["A=1", "text"],
    ".env": ["A=1"],
    "src/.env.local": ["A=1"],
    "build.tmp": [""],
    "a/node_modules/b/c.ts": [""],
    "a/.git/config": [""],
    "python/pyvenv.cfg": [""],
    "python/lib/a.py": [""],
  };
  const contents = Object.entries(files).map(([name, [content]]) => [name, content]);
  const folder = await home.write("demo", {
    ...workflowFiles({ id: "demo" }),
    ...Object.fromEntries(contents),
  });
  // Neither link appears in what is expected below: links to files aren't listed, and those to
  // folders aren't followed.
  await symlink("bom.txt", path.join(folder, "link.txt"));
  await symlink("src", path.join(folder, "linked"));
  await importLocalProjectFolder(folder);

  const snapshot = await readLocalProjectFiles("demo");
  const previews = Object.entries(files).flatMap(([name, [, preview]]) =>
    preview ? [[name, preview] as const] : [],
  );
  assert.deepEqual(
    new Map(snapshot.entries.map(({ path, preview }) => [path, preview])),
    new Map([...previews, ["index.ts", "text"], ["package.json", "text"]]),
  );
  assert.equal(snapshot.files.find(({ path }) => path === "bom.txt")?.content, "\uFEFFtext");
  // Binary and large files have an entry, but their content isn't sent.
  assert.deepEqual(
    snapshot.files.map(({ path }) => path),
    [".env.example", "bom.txt", "full.txt", "index.ts", "package.json"],
  );

  const transferred = await readWorkflowSourceFilesForTransfer(folder);
  // A transfer takes what the list leaves out, too: the 13 files above and the two of the workflow
  // make 15. The links are not among them.
  assert.equal(transferred.length, Object.keys(files).length + 2);
  // `large.txt` is plain text, yet it is encoded like the binary ones, because it is over the
  // limit.
  assert.deepEqual(
    transferred.filter(({ encoding }) => encoding).map(({ path }) => path),
    ["large.txt", "latin.txt", "zero.txt"],
  );
  assert.deepEqual(
    transferred.find(({ path }) => path === "latin.txt"),
    { path: "latin.txt", content: "6Q==", encoding: "base64" },
  );
});

test("the page gets only texts that it lacks, and much data when they are opened", async (context) => {
  const home = await createTestHome(context);
  // The real clock is kept by itself, since the mocks below replace `Date.now`. The second one
  // would call itself without end if it asked `Date.now` for the time.
  const { now } = Date;
  const beginning = now();
  // While the clock stands, all files have changed just now.
  const clock = context.mock.method(Date, "now", () => beginning);
  const data = Array.from({ length: 6 }, (_, index) => [
    `data/${index}.txt`,
    "x".repeat(1_000_000),
  ]);
  const folder = await home.write("demo", {
    ...workflowFiles({ id: "demo" }),
    ...Object.fromEntries(data),
    "data/last.ts": "",
    "notes.md": "one",
  });
  await importLocalProjectFolder(folder);
  // These entries are taken while the files are brand new. A further change in the same moment
  // might not show in their times, so such entries can't prove that the page has the current text.
  const { entries: changing } = await readLocalProjectFiles("demo");
  clock.mock.mockImplementation(() => now() + 10_000); // From now on, a change shows in a file's times.
  const readSent = async (pageFiles: PageFiles) =>
    (await readLocalProjectFiles("demo", pageFiles)).files.map((file) => file.path);
  const read = data.slice(0, 5).map(([name]) => name);
  const others = ["data/last.ts", "index.ts", "notes.md", "package.json"];
  // The page names its entries and still gets the texts again. The sixth large file is passed over
  // for its size, while the small files after it are read nonetheless.
  assert.deepEqual(await readSent({ entries: changing }), [...read, ...others]);

  const { entries } = await readLocalProjectFiles("demo");
  assert.equal(entries.find((entry) => entry.path === "data/5.txt")!.preview, "unknown");
  assert.deepEqual(await readSent({ entries }), []);
  // "two" is as long as "one", and the data keeps its million characters. The sizes don't give the
  // change away, so the times must.
  await home.write("demo", { "notes.md": "two", "data/0.txt": "y".repeat(1_000_000) });
  assert.deepEqual(await readSent({ entries }), ["data/0.txt", "notes.md"]);
  // The opened file comes on top of the two changed ones, which are sent again because the page
  // still names its old entries.
  const opened = await readLocalProjectFiles("demo", { entries, openPath: "data/5.txt" });
  assert.deepEqual(
    opened.files.map((file) => file.path),
    ["data/0.txt", "data/5.txt", "notes.md"],
  );
  // The answer serves as what the page has now, and with it nothing is lacking.
  assert.deepEqual(await readSent(opened), []);
});

test("images of a README are served, and nothing else", async (context) => {
  if (!canLink) return context.skip();
  const home = await createTestHome(context);
  const limit = 10 * 1024 * 1024;
  const folder = await home.write("demo", {
    ...workflowFiles({ id: "demo" }),
    "a.PNG": "png",
    "a.svg": "",
    "full.gif": "",
    "large.gif": "",
  });
  // `truncate` makes a file longer without anyone writing its content: one of exactly 10,485,760
  // bytes, and one a byte above.
  await truncate(path.join(folder, "full.gif"), limit);
  await truncate(path.join(folder, "large.gif"), limit + 1);
  await mkdir(path.join(folder, "folder.png"));
  await symlink("a.PNG", path.join(folder, "link.png"));
  await importLocalProjectFolder(folder);
  // The leading `./` is gone from the answered path. The type follows from the ending, in capitals
  // or not, as the three bytes are no real image.
  assert.deepEqual(await readLocalProjectReadmeAsset("demo", "./a.PNG"), {
    path: "a.PNG",
    mimeType: "image/png",
    size: 3,
    dataUrl: "data:image/png;base64,cG5n",
  });
  assert.equal((await readLocalProjectReadmeAsset("demo", "full.gif")).size, limit);
  // Each has a fault of its own: the type, the size, a folder with an image's name, a link to an
  // image that would be served by itself, and a path that leaves the project.
  const cases = {
    "a.svg": 'README asset "a.svg" is not a supported image.',
    "large.gif": 'README asset "large.gif" must not exceed 10 MB.',
    "folder.png": 'README asset "folder.png" must be a regular file.',
    "link.png": "Project file path link.png must not contain symbolic links.",
    "../a.png": 'Invalid workflow file path "../a.png".',
  };
  for (const [file, message] of Object.entries(cases)) {
    await assert.rejects(readLocalProjectReadmeAsset("demo", file), { message });
  }
});

test("a run needs the packages that its project names", async (context) => {
  const home = await createTestHome(context);
  // This package is never put into `node_modules` here, and still must not be reported as missing.
  // It is named just where links can be made.
  const ours = canLink ? { orvanta: "0.1.4" } : {};
  const dependencies = { "@scope/tool": "1", "../b": "1", a: "1", ...ours };
  // An empty `package.json` is enough for a package to count as installed; the version asked for
  // isn't compared.
  const folder = await home.write("demo", {
    ...workflowFiles({ id: "demo", dependencies }),
    "node_modules/@scope/tool/package.json": "{}",
  });
  await importLocalProjectFolder(folder);
  await assert.rejects(assertLocalProjectDependenciesAvailable("demo"), {
    message: `Workflow project dependencies are not installed.\nProject: ${folder}\nMissing: ../b, a\nInstall dependencies manually in this project directory before running it. Orvanta will not install or modify dependencies.`,
    orvantaI18n: {
      namespace: "desktop",
      key: "localProjectDependenciesMissing",
      values: { projectPath: folder, missing: "../b, a" },
    },
  });
  // The signal is aborted before the call, and packages are missing as well: the cancellation is
  // what must be reported.
  const signal = AbortSignal.abort();
  await assert.rejects(assertLocalProjectDependenciesAvailable("demo", { signal }), {
    message: "Workflow dependency check cancelled.",
  });
  // The two files are `package.json` and the entry. The total adds up string lengths, which equal
  // bytes as long as the test files hold plain ASCII.
  assert.deepEqual(await inspectLocalProjectUpload("demo"), {
    workflowIgnoreConfigured: false,
    fileCount: 2, // The server installs its own packages.
    totalBytes: (await readWorkflowSourceFilesForTransfer(folder))
      .filter(({ path }) => !path.startsWith("node_modules/"))
      .reduce((total, { content }) => total + content.length, 0),
  });
});
