import assert from "node:assert/strict";
import { readdirSync, readFileSync, symlinkSync } from "node:fs";
import path from "node:path";
import { test, type TestContext } from "node:test";
import { canLink, createTemporaryFolder } from "@orvanta/testing/folders";
import {
  assertExistingPathHasNoSymbolicLinks,
  assertPathHasNoSymbolicLinks,
  directoryClaimsWorkflowProject,
  isPackageAvailableFromProject,
  linkOwnPackages,
  readPackageMetadata,
  readRuntimeSourceFiles,
} from "./index.ts";

/**
 * Names no project type, so the type has to come from the source facts.
 */
const PACKAGE = { id: "", name: "Demo", version: "1.0.0" };
/**
 * Has to end in `}}`: cases below replace these two braces to add an `artifactDir`. With another
 * key after `orvanta` the replacement would find nothing.
 */
const KANBAN = JSON.stringify({ ...PACKAGE, orvanta: { projectType: "kanban" } });

function createFolder(
  context: TestContext,
  files: Record<string, string> = {},
  links: Record<string, string> = {},
): string {
  const folder = createTemporaryFolder(context, files);
  // Links come after the files, whose folders they may need. A target is used as written: it
  // counts from the folder that holds the link, and it need not exist.
  for (const [name, target] of Object.entries(links)) {
    symlinkSync(target, path.join(folder, name));
  }
  return folder;
}

test("a folder is a project when it holds what its type needs", async (context) => {
  if (!canLink) return context.skip();
  const read = async (files: Record<string, string>, links?: Record<string, string>) =>
    readPackageMetadata(createFolder(context, files, links), null, {
      // The declared and the likely type differ, so that the result tells which one wins.
      readSourceFacts: async () => ({
        declaredProjectType: "conversation",
        likelyProjectType: "workflow",
        requiresLogin: true,
      }),
    });

  const project = await read({ "package.json": JSON.stringify(PACKAGE), "index.ts": "" });
  assert.equal(project.projectType, "conversation");
  assert.equal(project.requiresLogin, true);
  const board = await read({ "package.json": KANBAN, "index.html": "" });
  assert.equal(board.projectType, "kanban");
  // The facts above say true. A board never asks for them, so none of that may show here.
  assert.equal(board.requiresLogin, false);

  // Files, links and the expected message. With `dist` as a plain file, `dist/index.html` counts
  // as missing. With `dist` as a link to `out`, the entry page looks like a regular file, and only
  // the check of each segment refuses it.
  const cases: [Record<string, string>, Record<string, string>, string][] = [
    [{}, {}, "Workflow package must contain package.json."],
    [{ "package.json": "{" }, {}, "Workflow package.json is invalid JSON."],
    [{ "package.json": "{}" }, {}, "Workflow package must contain index.ts."],
    [{ "package.json": KANBAN }, {}, "Kanban package must contain a regular index.html file."],
    [
      { "package.json": KANBAN.replace("}}", ',"kanban":{"artifactDir":"dist"}}}'), dist: "" },
      {},
      "Kanban package must contain a regular dist/index.html file.",
    ],
    [
      { "package.json": KANBAN, "a.html": "" },
      { "index.html": "a.html" },
      "Kanban package must contain a regular index.html file.",
    ],
    [
      { "package.json": KANBAN, "index.html": "" },
      { "kanban.json": "package.json" },
      "kanban.json must be a regular file.",
    ],
    [
      {
        "package.json": KANBAN.replace("}}", ',"kanban":{"artifactDir":"dist"}}}'),
        "out/index.html": "",
      },
      { dist: "out" },
      "Project file path dist/index.html must not contain symbolic links.",
    ],
  ];
  for (const [files, links, message] of cases) {
    await assert.rejects(read(files, links), { message });
  }
});

test("a folder claims to be a project by its section or by an executor", async (context) => {
  // Tells executors by their call, as far as these sources need it.
  const inspect = ([source]: { sourceText: string }[]) => ({
    violations: source!.sourceText.includes("defineExecutor(") ? [] : [{ message: "missing" }],
  });
  const executor = "workflow.defineExecutor()";
  // Broken JSON still claims a project if its text has an `orvanta` key. A dependency of that name
  // is no section. An executor in `src` counts only beside an `id`, and not in a test file.
  const cases: [boolean, Record<string, string>][] = [
    [false, {}],
    [true, { "index.ts": executor }],
    [false, { "index.ts": "// defineExecutor" }],
    [true, { "package.json": '{"orvanta":1}' }],
    [true, { "package.json": '{"orvanta" :' }],
    [false, { "package.json": '{"dependencies":{"orvanta":"1"}}', "src/a.ts": executor }],
    [true, { "package.json": '{"id":""}', "src/a.ts": executor }],
    [false, { "package.json": '{"id":""}', "src/a.test.ts": executor }],
  ];
  for (const [claims, files] of cases) {
    const folder = createFolder(context, files);
    assert.equal(
      await directoryClaimsWorkflowProject(folder, inspect),
      claims,
      JSON.stringify(files),
    );
  }
});

test("runtime sources leave out links, tests and what is too large", async (context) => {
  if (!canLink) return context.skip();
  // `large.ts` has one byte more than 1 MiB. If `linked` were followed, `src/b.ts` would turn up a
  // second time as `linked/b.ts`.
  const folder = createFolder(
    context,
    {
      "index.ts": "a",
      "src/b.ts": "b",
      "src/b.test.ts": "",
      "node_modules/c/index.js": "",
      "large.ts": "x".repeat(1024 * 1024 + 1),
    },
    { "link.ts": "index.ts", linked: "src" },
  );
  const sources = await readRuntimeSourceFiles(folder);
  // Compared as maps, because the order in which a directory lists its entries does not matter.
  assert.deepEqual(
    new Map(sources.map(({ path, content }) => [path, content])),
    new Map([
      ["index.ts", "a"],
      ["src/b.ts", "b"],
    ]),
  );
});

test("paths through links are refused, missing ones only where something is read", async (context) => {
  if (!canLink) return context.skip();
  const folder = createFolder(context, { "a/b.txt": "" }, { link: "a", gone: "nowhere" });
  const reading = (file: string) => assertPathHasNoSymbolicLinks(folder, file);
  const writing = (file: string) => assertExistingPathHasNoSymbolicLinks(folder, file);

  await reading("a/b.txt");
  // Passes because the check for writing stops at the first missing segment, here `a/new`.
  await writing("a/new/c.txt");
  await assert.rejects(reading("a/new/c.txt"), { code: "ENOENT" });
  // `link/new.txt` is refused at `link`, before its missing end is reached. `gone` leads nowhere,
  // but the link itself is an entry, so it does not pass for a missing path.
  for (const file of ["link/b.txt", "link/new.txt", "gone"]) {
    await assert.rejects(reading(file), /^Error: Project file path \S+ must not contain/);
    await assert.rejects(writing(file), /^Error: Workspace file path \S+ must not contain/);
  }
});

test("an installed package is found in the project's own folder, and in those above", async (context) => {
  const folder = createFolder(context, {
    "node_modules/shared-tool/package.json": "{}",
    "apps/flow/node_modules/@scope/tool/package.json": "{}",
    "apps/other/node_modules/tool/package.json": "{}",
  });
  const project = path.join(folder, "apps", "flow");
  assert.equal(await isPackageAvailableFromProject(project, "@scope/tool"), true);
  // Found two folders up: the search goes from `apps/flow` through `apps` to the top folder.
  assert.equal(await isPackageAvailableFromProject(project, "shared-tool"), true);
  // One `tool` lies in a sibling project and the other under a scope, and neither is on the way
  // up. The search goes on to the root of the disk, so a `tool` installed above the temporary
  // folder would fail this.
  assert.equal(await isPackageAvailableFromProject(project, "tool"), false);
  // No package name, so the answer comes without a look at the disk.
  assert.equal(await isPackageAvailableFromProject(project, ".."), false);
});

test("a project finds those of our packages that it names, also after the repository has moved", (context) => {
  if (!canLink) return context.skip();
  const packageJson = JSON.stringify({ ...PACKAGE, devDependencies: { orvanta: "0.1.4" } });
  const files = { "package.json": packageJson, "node_modules/tool/package.json": "{}" };
  // The dead link stands for a repository that has moved. `existsSync` follows links and finds
  // nothing there, so the link is replaced.
  const folder = createFolder(context, files, { "node_modules/orvanta": "gone" });
  // Errors are swallowed in there, so a failure shows only in what is read afterwards.
  linkOwnPackages(folder);
  const packages = path.join(folder, "node_modules");
  const found = readFileSync(path.join(packages, "orvanta/package.json"), "utf8");
  assert.equal(JSON.parse(found).name, "orvanta");
  assert.deepEqual(readdirSync(packages), ["orvanta", "tool"]);
});
