/*
 * Checks downloads at two levels. The first two tests call materializeProjectGroupDownload
 * directly with a group built by createDownload, and look at the folders it leaves. The last one
 * runs the whole command as a process against a recording server, which picks its answer by the
 * number of the request, so the runs there must keep their order. That test also carries one
 * project folder from run to run: it starts as a half-replaced project, is repaired, survives
 * several refusals, is replaced, and finally sees an interrupted download.
 */
import assert from "node:assert/strict";
import { spawnSync } from "node:child_process";
import { existsSync, mkdirSync, readdirSync, readFileSync, realpathSync } from "node:fs";
import path from "node:path";
import { test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { pathToFileURL } from "node:url";
import { initI18n } from "@orvanta/shared/i18n";
import { hashWorkflowSourceFiles, type WorkflowSourceFile } from "@orvanta/shared/source-files";
import { writeFiles } from "../../../files.testing.ts";
import {
  createFolder,
  orvanta,
  readResult,
  startOrvanta,
} from "../../../orvanta-process.testing.ts";
import { startRecordingServer } from "../../../recording-server.testing.ts";
import { materializeProjectGroupDownload } from "./materialize.ts";
import type { DownloadedProject, ProjectGroupDownload } from "./plan.ts";

// The tests match messages by their English text, so the language is fixed before any error is
// made.
initI18n({ preference: "en" });

/**
 * The two ids differ only in their last digit, which is how the patterns ending in 1 or 2 below
 * tell the projects apart.
 */
const ROOT_ID = "2f1d8a9e-0000-4000-8000-000000000001";
const TEA_ID = "2f1d8a9e-0000-4000-8000-000000000002";
/**
 * The board's package.json gets this as text, while the lock in createDownload holds the same
 * keyPrefixes array. Reversing that array therefore changes the lock but not a package.json
 * already built, which makes the two disagree.
 */
const SOURCE = { id: "tea", kind: "workflow-kv", projectId: TEA_ID, keyPrefixes: ["a:", "b:"] };
/**
 * A dependency must turn out to be of type "workflow" once written. The package.json of the tea
 * project names no type, so this source is what declares it.
 */
const EXECUTOR = `
  const main = workflow.defineWorkflow({ name: "main", run: async () => ({ errCode: 0, errMessage: "" }) });
  export const executor = workflow.defineExecutor({
    projectType: "workflow",
    defaultEntrypoint: "main",
    entrypoints: [workflow.defineEntrypoint({ id: "main", title: "Main", workflow: main })],
  });`;

const json = (value: unknown) => JSON.stringify(value);

/**
 * Puts package.json first, so files[0] is the package and files[1] the first file passed in. The
 * hash covers the files as they are now: a test that edits or adds one later also breaks the hash.
 */
function createProject(
  project: Pick<DownloadedProject, "projectId" | "projectName" | "role" | "sourceId">,
  packageFields: object,
  files: WorkflowSourceFile[],
): DownloadedProject {
  const { projectId: id, projectName: name } = project;
  const packageJson = { path: "package.json", content: json({ id, name, ...packageFields }) };
  const allFiles = [packageJson, ...files];
  return {
    ...project,
    version: "1.0.0",
    sourceHash: hashWorkflowSourceFiles(allFiles),
    files: allFiles,
  };
}

/** A board and the project whose data it reads, as the server sends them. */
function createDownload({ boardFiles = [] as WorkflowSourceFile[], name = "@me/tea" } = {}) {
  // Inside this function the name means the package field, not the imported command runner. The
  // kanban type is what the root role asks for.
  const orvanta = { projectType: "kanban", kanban: { dataSources: [SOURCE] } };
  const root = createProject(
    { projectId: ROOT_ID, projectName: "board", role: "root" },
    { orvanta },
    [{ path: "index.html", content: "PGI+", encoding: "base64" }, ...boardFiles],
  );
  const tea = createProject(
    { projectId: TEA_ID, projectName: name, role: "dependency", sourceId: "tea" },
    {},
    [{ path: "./index.ts", content: EXECUTOR }],
  );
  // A lock repeats the declared source with id renamed to sourceId, and pins the version and hash
  // of the delivered project.
  const { id: sourceId, ...source } = SOURCE;
  const { version, sourceHash } = tea;
  const lock = { sourceId, ...source, delivery: "included", version, sourceHash };
  // The tea project is at index 0 and the board at index 1, which the cases below rely on. Results
  // come back with the root first all the same.
  return {
    rootProjectId: ROOT_ID,
    rootVersion: "1.0.0",
    projects: [tea, root],
    dependencies: [lock],
    skippedDependencies: [],
  } as ProjectGroupDownload & { projects: [DownloadedProject, DownloadedProject] };
}

test("a group appears beside the board's folder, and is left alone afterwards", async (t) => {
  const home = realpathSync(createFolder(t));
  // The folder "new" does not exist yet, so the download has to create the parent as well.
  const board = path.join(home, "new", "board");
  const download = createDownload({ boardFiles: [{ path: ".git/config", content: "[core]" }] });
  const projects = await materializeProjectGroupDownload(download, board);
  assert.deepEqual(projects, [
    {
      projectId: ROOT_ID,
      projectName: "board",
      role: "root",
      path: board,
      alreadyAvailable: false,
    },
    {
      sourceId: "tea",
      projectId: TEA_ID,
      projectName: "@me/tea",
      role: "dependency",
      path: path.join(home, "new", "me-tea"),
      alreadyAvailable: false,
    },
  ]);
  // The delivered .git/config is accepted but not written.
  assert.deepEqual(readdirSync(board).sort(), ["index.html", "package.json"]);
  assert.equal(readFileSync(path.join(board, "index.html"), "utf8"), "<b>");
  // Hidden names are listed too, so this also shows that no staging folder stays behind.
  assert.deepEqual(readdirSync(path.dirname(board)).sort(), ["board", "me-tea"]);

  writeFiles(board, { "index.html": "mine" });
  // The server may withhold a project that is here.
  const partial = { ...download, projects: download.projects.slice(1) };
  // The target is a new name, yet the board is found by its id among the folders in "new". The tea
  // project is no longer delivered and is found through its lock; such an entry has no sourceId,
  // so only path and flag are compared.
  const again = await materializeProjectGroupDownload(partial, path.join(home, "new", "other"));
  assert.deepEqual(
    again.map((project) => [project.path, project.alreadyAvailable]),
    projects.map((project) => [project.path, true]),
  );
  assert.equal(readFileSync(path.join(board, "index.html"), "utf8"), "mine");
});

test("nothing of a group that breaks a rule is written", async (t) => {
  const home = createFolder(t);
  mkdirSync(path.join(home, "taken"));
  // The file is added after the hash was taken. The expected messages are about paths, so those
  // checks must come before the hash is compared.
  const withFile = (file: string) =>
    changed(({ projects: [, board] }) => board.files.push({ path: file, content: "" }));
  const changed = (change: (download: ReturnType<typeof createDownload>) => void) => {
    const download = createDownload();
    change(download);
    return download;
  };
  // Each case starts from a valid group and changes one thing; the pattern shows which rule
  // answers first. The folder is "board" unless a third item names another. With "taken" the group
  // itself is valid but its folder exists. The name "BOARD" shows that two folders differing only
  // in case count as the same, even on a disk that would keep them apart.
  const cases: [download: ProjectGroupDownload, message: RegExp, folder?: string][] = [
    [changed((d) => (d.rootProjectId = "../x")), /invalid root project id/],
    [changed((d) => delete d.dependencies[0]!.version), /must pin version and sourceHash/],
    [
      changed((d) => delete (d as Partial<ProjectGroupDownload>).skippedDependencies),
      /unexpected format/,
    ],
    [changed((d) => (d.projects[0].role = "root")), /exactly one matching root/],
    [changed((d) => (d.rootVersion = "2.0.0")), /root version does not match/],
    [
      changed((d) => (d.projects[1].files[0]!.encoding = "base64")),
      /root package\.json must be UTF-8/,
    ],
    [changed((d) => d.dependencies[0]!.keyPrefixes.reverse()), /lock does not match/],
    [changed((d) => (d.dependencies = [])), /lock does not match/],
    [changed((d) => d.projects.push(d.projects[0])), /duplicate project id/],
    [withFile("../x"), /^Invalid workflow file path "\.\.\/x"\.$/],
    [withFile("config/.ENV"), /forbidden host data "config\/\.ENV"/],
    [withFile("Index.HTML"), /duplicate file "Index\.HTML"/],
    [
      changed((d) => (d.projects[1].files[1]!.content = "PGE+")),
      /root project ".*1" source hash does not match/,
    ],
    [
      changed((d) => (d.projects[1].sourceId = "tea")),
      /root project cannot have a dependency source id/,
    ],
    [changed((d) => (d.projects[0].version = "1.0.1")), /undeclared dependency project ".*2"/],
    [
      createDownload(),
      /^Cannot download project "board" because directory ".*taken" already exists/,
      "taken",
    ],
    [createDownload({ name: "BOARD" }), /multiple projects resolve to directory/, "board"],
    // Only the written project tells its type, and one file may stand in the way of another.
    [createDownload({ boardFiles: [{ path: "index.html/x", content: "" }] }), /EEXIST|ENOTDIR/],
  ];
  for (const [download, message, folder = "board"] of cases) {
    const materialized = materializeProjectGroupDownload(download, path.join(home, folder));
    await assert.rejects(materialized, { message });
    // All cases share one home, so anything a refused group left behind, even a hidden folder,
    // fails here. The last case matters most, as it fails while files are already being written.
    assert.deepEqual(readdirSync(home), ["taken"]);
  }
});

/** Half of the project's files have been replaced. Answers the folder in which the command keeps its records. */
function leaveKilledDownload(folder: string): string {
  // The record lists three moves. The first two are done: old.txt lies in "previous" and "arrived"
  // is in the project. The third is not: "late" still waits in "next".
  const staging = path.join(path.dirname(folder), ".orvanta-1.tmp");
  writeFiles(folder, { arrived: "new" });
  writeFiles(staging, { "previous/old.txt": "old", "next/late": "new" });
  const arrivals = ["arrived", "late"].map((name) => ({
    from: path.join(staging, "next", name),
    to: path.join(folder, name),
  }));
  const old = { from: path.join(folder, "old.txt"), to: path.join(staging, "previous/old.txt") };
  // This process has ended by the time its id is used, so the record looks like that of a killed
  // command and not of one still at work.
  const { pid } = spawnSync(process.execPath, ["-e", "0"]);
  const authDir = path.join(folder, "../.auth");
  writeFiles(authDir, { [`downloads/${pid}.json`]: { staging, moves: [old, ...arrivals] } });
  return authDir;
}

test("a draft takes the place of the old files only when all of it is usable", async (t) => {
  const draft = (files: unknown) => ({ errCode: 0, errMessage: "", data: { files } });
  const whole = draft([
    { path: "package.json", content: json({ id: ROOT_ID }) },
    { path: "a\\b.txt", content: "new" },
    { path: ".env", content: "A=old" },
  ]);
  // Answer 0 goes to the run with the wrong folder, answers 1 to 5 are the unusable ones, answer 6
  // succeeds and answer 7 is large enough to be interrupted. An added answer shifts the ones after
  // it.
  const answers = [
    whole,
    draft(undefined),
    draft([]),
    draft([
      { path: "a", content: "a" },
      { path: "../b", content: "b" },
    ]),
    draft([{ path: "a", content: "?", encoding: "base64" }]),
    { errCode: 404, errMessage: "No." },
    whole,
    draft(Array.from({ length: 5000 }, (_, index) => ({ path: `${index}`, content: "" }))),
  ];
  const { requests, env } = await startRecordingServer(t, (_, index) => answers[index]);
  const home = createFolder(t);
  const folder = writeFiles(path.join(home, "project"), {
    ".env": "A=1",
    "package.json": { id: ROOT_ID },
  });
  const authDir = leaveKilledDownload(folder);
  const args = ["workspace", "download", ROOT_ID, "--target", "draft", "--path", folder];

  if (process.platform === "linux") {
    const refused = await orvanta(args, { env });
    assert.match(refused.stderr, /^workspace download is only supported on macOS and Windows/);
  }
  // The platform is refused before anything is asked of the server, so the first answer is still
  // unused.
  assert.equal(requests.length, 0);

  // Stands in for a Mac as far as the command itself is concerned.
  const mac = writeFiles(createFolder(t), {
    "mac.mjs": `const { platform } = process;
      const get = () => (new Error().stack.includes("workspace/download") ? "darwin" : platform);
      Object.defineProperty(process, "platform", { get });`,
  });
  const macEnv = {
    ...env,
    ORVANTA_CLI_AUTH_DIR: authDir,
    NODE_OPTIONS: `--import=${pathToFileURL(path.join(mac, "mac.mjs"))}`,
  };
  // The home folder has visible entries but no package.json with this id, so it may not be
  // replaced. The killed download is already undone in this run, before the refusal.
  const elsewhere = await orvanta([...args, "--path", home], { env: macEnv });
  assert.match(elsewhere.stderr, /already exists with a different project id\.$/m);
  for (let index = 1; index < answers.length - 2; index += 1) {
    const { exitCode } = await orvanta(args, { env: macEnv });
    assert.equal(exitCode, 1);
    // "arrived" is gone and old.txt is back, and no unusable draft has changed that.
    assert.deepEqual(readdirSync(folder).sort(), [".env", "old.txt", "package.json"]);
  }
  const { exitCode, stdout, stderr } = await orvanta(args, { env: macEnv });
  assert.deepEqual([exitCode, JSON.parse(stdout)], [0, answers.at(-2)]);
  // The draft brought "A=old", but the local file wins and the user is told so.
  assert.equal(readFileSync(path.join(folder, ".env"), "utf8"), "A=1");
  assert.match(stderr, /Your own \.env stays/);
  // Files that the draft lacks, here old.txt, are removed, and the backslash in "a\b.txt" was read
  // as a folder separator.
  assert.deepEqual(readdirSync(folder).sort(), [".env", "a", "package.json"]);
  assert.equal(existsSync(path.join(folder, "a/b.txt")), true);

  // There, a signal leaves no time to clear up.
  if (process.platform === "win32") return;
  const interrupted = startOrvanta(args, { env: macEnv });
  // Two entries are .auth and the project; a third is the staging folder, which means that writing
  // has begun. The exit code ends the wait if the command finishes first.
  while (interrupted.exitCode === null && readdirSync(home).length === 2) await pause(1);
  interrupted.kill("SIGINT");
  await readResult(interrupted);
  assert.deepEqual(readdirSync(home), [".auth", "project"]);
  // The signal must clear the record along with the staging folder.
  assert.deepEqual(readdirSync(path.join(authDir, "downloads")), []);
});
