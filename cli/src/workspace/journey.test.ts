/** The whole road of a project to the server and back, as people walk it. */
import assert from "node:assert/strict";
import { cpSync, existsSync, readdirSync, readFileSync } from "node:fs";
import path from "node:path";
import { test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { startServer } from "@orvanta/testing/server";
import { hasTar, listArchive, writeFiles } from "../../files.testing.ts";
import {
  createFolder,
  createProject,
  orvanta,
  readResult,
  startOrvanta,
} from "../../orvanta-process.testing.ts";
import { materializeProjectGroupDownload } from "./download/materialize.ts";

// The steps build on one another: tea has to be uploaded first, because the board refers to it by
// its id, and the versions expected later count that first release.
test("a project and the board that reads it are published, run and downloaded", async (t) => {
  await using server = await startServer();
  const packs = createFolder(t);
  const env = { ...server.env, WORKFLOW_WORKSPACE_PACKS_DIR: packs };
  /** Answers the last envelope that the command prints. */
  const workspace = async (...args: string[]) => {
    const { exitCode, stdout, stderr } = await orvanta(["workspace", ...args], { env });
    assert.equal(exitCode, 0, stdout + stderr);
    // Cuts behind a "}" that stands alone at the start of a line, which is where an indented JSON
    // record ends; the braces inside are indented and don't match. No empty piece follows the last
    // record, so `at(-1)` is the final one.
    return JSON.parse(stdout.split(/(?<=^\}\n)/m).at(-1)!).data;
  };
  const readId = (folder: string): string =>
    JSON.parse(readFileSync(path.join(folder, "package.json"), "utf8")).id;

  const tea = createProject(
    t,
    `await workflow.runNode(show, "Poured " + args.join(" and "), context);
     return { errCode: 0, errMessage: "" };`,
  );
  const published = await workspace(
    "upload",
    "tea",
    "--path",
    tea,
    "--create",
    "--release-log",
    "A",
  );
  assert.equal(published.version, "0.0.1");
  // "green" and what follows "--" both have to reach the workflow's `args`, which it joins with "
  // and ".
  const run = await workspace("run", readId(tea), "green", "--", "--black");
  assert.equal(run.report.outputs[0].output.items[0].content, "Poured green and --black");

  // The board's name for this source, "tea", is the one that `--dependency` and
  // `--grant-data-access` use below.
  const source = { id: "tea", kind: "workflow-kv", projectId: readId(tea), keyPrefixes: ["cup:"] };
  const board = writeFiles(createFolder(t), {
    "package.json": {
      name: "board",
      orvanta: { projectType: "kanban", kanban: { dataSources: [source] } },
    },
    "index.html": "<h1>Tea</h1>",
    ".env": "SECRET=1",
  });
  const group = ["--path", board, "--dependency", `tea=${tea}`, "--grant-data-access", "tea"];
  // A dependency makes this a project group. Without the option to publish it, the upload stops at
  // "uploaded" and answers the deployment that the next command publishes.
  const { id, status } = await workspace("upload", "board", "--create", ...group);
  assert.equal(status, "uploaded");
  // The deployment goes alone: it can't be combined with options that describe a release, such as
  // the path or the dependencies.
  const { items } = await workspace("publish", "--deployment", id);
  const versions = items.map(
    (item: Record<string, string>) => `${item.role} ${item.publishedVersion}`,
  );
  // Tea was released as 0.0.1 above and goes along again as a dependency, hence 0.0.2, while this
  // is the board's first release.
  assert.deepEqual(versions, ["root 0.0.1", "dependency 0.0.2"]);

  const address = `${server.url}/api/workflows/${readId(board)}/project-group-download`;
  const headers = { authorization: `Bearer ${server.apiKey}` };
  const download = (await (await fetch(address, { headers })).json()) as { data: never };
  const target = path.join(createFolder(t), "board");
  const projects = await materializeProjectGroupDownload(download.data, target);
  assert.deepEqual(
    projects.map(({ role }) => role),
    ["root", "dependency"],
  );
  assert.equal(readFileSync(path.join(target, "index.html"), "utf8"), "<h1>Tea</h1>");
  assert.equal(existsSync(path.join(target, ".env")), false);
  // The listing goes into subfolders, so "tmp" as its one entry also means that "tmp" is empty.
  assert.deepEqual(
    readdirSync(packs, { recursive: true }),
    ["tmp"],
    "no archive outlives its upload",
  );

  // The promise never settles, which holds the server's answer back and keeps the upload waiting
  // half-way until the signal comes.
  const upload = t.mock.method(server.faults, "interfere", () => new Promise(() => {}));
  const interrupted = startOrvanta(["workspace", "upload", "tea", "--path", tea], { env });
  // Waits until the request has reached the server. A command that ends early also ends the loop,
  // so a failure can't hang the test.
  while (interrupted.exitCode === null && upload.mock.callCount() === 0) await pause(1);
  interrupted.kill("SIGINT");
  await readResult(interrupted);
  // The handler that removes the unfinished files sends the signal again, so the process ends by
  // the signal and not with an exit code.
  assert.equal(interrupted.signalCode, "SIGINT");
  assert.deepEqual(readdirSync(packs), ["tmp"]);
});

// The count is 1 after the run before the upload. The upload binds the project to an id, and the
// run after it must find that count and make it 2, not begin at 1 again.
test("a project that gets an id goes on with what its runs have stored", async (t) => {
  if (!hasTar) return t.skip("there is no tar");
  await using server = await startServer();
  const { env } = server;
  const folder = createProject(
    t,
    `const count = await context.kv.workflow.updateValue("count", (count) => Number(count ?? 0) + 1);
     await workflow.runNode(show, "Run " + count, context);
     return { errCode: 0, errMessage: "" };`,
  );
  const run = async () => (await orvanta(["run", folder], { env })).stdout;
  assert.match(await run(), /Run 1/);
  // The command reads this file where it is called, and a run only when its store is open.
  writeFiles(folder, { ".env": "WORKFLOW_KV_STORE_DIR=elsewhere" });
  const archive = path.join(createFolder(t), "package.tgz");
  const upload = ["workspace", "upload", ".", "--create", "--no-wait"];
  // The first round creates the project on the server; the second sends it again and writes its
  // archive to a known place, where it can be listed.
  for (const output of [[], ["--output", archive]]) {
    const { exitCode, stderr } = await orvanta([...upload, ...output], { env, cwd: folder });
    assert.equal(exitCode, 0, stderr);
  }
  const { name } = JSON.parse(readFileSync(path.join(folder, "package.json"), "utf8"));
  // Seen from the project's folder in the archive, its own files are bare names, and anything
  // outside would begin with "..".
  const packed = listArchive(archive).map((file) =>
    path.relative(`workspace/workflow/${name}`, file),
  );
  assert.deepEqual(packed.slice(-2), ["index.ts", "package.json"], "none of the archive before it");
  assert.match(await run(), /Run 2/);
});

// An id copied along with a folder still belongs to the first project, so the server must refuse
// it under the other name, accept the first project as before, and take the copy once that id is
// gone.
test("a copy that begins another project doesn't replace the first one on the server", async (t) => {
  await using server = await startServer();
  const home = createFolder(t);
  const source = createProject(t, `return { errCode: 0, errMessage: "" };`);
  const upload = async (name: string) => {
    const args = ["upload", name, "--path", path.join(home, name), "--create", "--no-wait"];
    const { exitCode, stderr } = await orvanta(["workspace", ...args], { env: server.env });
    // Answers true, or else the error output, so that a refusal can be matched by its text.
    return exitCode === 0 || stderr;
  };
  // The whole package file is written anew, so an id that an upload has put there is lost unless
  // it is among the fields.
  const writePackage = (folder: string, fields: object) =>
    writeFiles(path.join(home, folder), { "package.json": { version: "1.0.0", ...fields } });

  cpSync(source, path.join(home, "stones"), { recursive: true });
  writePackage("stones", { name: "stones" });
  assert.equal(await upload("stones"), true);
  // Can be read only now: the package was written without an id, and the upload has added it.
  const { id } = JSON.parse(readFileSync(path.join(home, "stones", "package.json"), "utf8"));
  cpSync(path.join(home, "stones"), path.join(home, "weather"), { recursive: true });
  writePackage("weather", { id, name: "weather" });
  assert.match(
    String(await upload("weather")),
    /^The id in package\.json is that of "stones" on the server, which "weather" would replace\./,
  );
  assert.equal(await upload("stones"), true);
  // Here the name in the package changes while the id, the folder and the name on the command line
  // stay, and that is no conflict.
  writePackage("stones", { id, name: "pebbles" });
  assert.equal(await upload("stones"), true, "the server's name stays the old one");
  writePackage("weather", { id: "", name: "weather" });
  assert.equal(await upload("weather"), true);
});
