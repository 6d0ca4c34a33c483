/*
 * Checks what the host hands to the command-line tool and what it makes of the outcome. All tests
 * but the last start an application whose tool is a few lines written by the test, put in place
 * through `startWithTool`. These programs print what they received, fail on request or run without
 * end, so the answer to a call shows both sides of it. The last test reads a project's structure
 * with the application as it is.
 */
import assert from "node:assert/strict";
import { mkdirSync, readdirSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import { test, type TestContext } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { openExample, openNewProject, startTestApplication } from "@orvanta/testing/application";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { registerBuiltinProjectFolder } from "../local-projects/index.ts";

/** Puts a small program in the place of the command-line tool. */
function startWithTool(t: TestContext, program: string) {
  const root = createTemporaryFolder(t);
  mkdirSync(path.join(root, "bin"));
  writeFileSync(path.join(root, "package.json"), `{ "type": "module" }`);
  // The program may use `fs`, `command`, `args` and `folder`. Without `--path` the index is -1,
  // and `folder` is just the first argument.
  writeFileSync(
    path.join(root, "bin", "orvanta.js"),
    `import fs from "node:fs";
    const [command, ...args] = process.argv.slice(2);
    const folder = args[args.indexOf("--path") + 1];
    ${program}`,
  );
  return startTestApplication(t, { WORKFLOW_LOCAL_CLI_ROOT: root });
}

test("files travel to and from the server through folders that do not stay", async (t) => {
  const { call, home } = await startWithTool(
    t,
    `if (args[0] === "download") {
      fs.mkdirSync(folder); // It must not exist yet.
      process.chdir(folder);
      fs.writeFileSync("b.txt", "é");
      fs.writeFileSync("a.bin", Buffer.from([0, 255]));
    }
    const files = fs.readdirSync(folder).map((name) => [name, fs.readFileSync(name, "hex")]);
    const { ORVANTA_SERVER_ADMIN_KEY: key, WORKFLOW_WORKSPACE_PACKS_DIR: packs } = process.env;
    const { ORVANTA_LOCALE: language } = process.env;
    console.log(JSON.stringify({ command, args, files, key, packs, language }));
    process.exitCode = args[1] === "missing" ? 1 : 0;`,
  );
  await call("setConnectionInfo", { mode: "remote", serverUrl: "https://server", apiKey: "key" });
  const files = [
    { path: "./a.txt", content: "é" },
    { path: "b.png", content: "AP8=", encoding: "base64" as const },
  ];
  const uploaded = await call("uploadWorkflowFilesWithCli", "my flow", files, {
    create: true,
    runtimeLocale: "en-GB",
  });
  // Part of the folder's name isn't known beforehand, so it is matched by its beginning, apart
  // from the other arguments.
  const { args, ...sent } = JSON.parse(uploaded.stdout);
  assert.deepEqual(
    [args[0], args[1], args[2], args[4]],
    ["upload", "my flow", "--path", "--create"],
  );
  assert.match(path.basename(args[3]), /^orvanta-upload-my-flow-/);
  // The program reads the files by their bare names, so it must have run within the upload folder.
  // AP8= has become the bytes 00 ff, and en-GB the language en.
  assert.deepEqual(sent, {
    command: "workspace",
    files: [
      ["a.txt", "c3a9"],
      ["b.png", "00ff"],
    ],
    key: "key",
    packs: path.join(home, "user-data", "workflow-packs"),
    language: "en",
  });
  await assert.rejects(
    call("uploadWorkflowFilesWithCli", "flow", [{ path: "../a", content: "" }]),
    { message: 'Invalid workflow file path "../a".' },
  );

  const downloaded = await call("downloadWorkflowFilesWithCli", "flow", "latest", "zh-CN");
  assert.equal(JSON.parse(downloaded.stdout).language, "zh-CN");
  // The bytes 00 ff are no text and come back as base64, é as it is. The order is not that of
  // writing, as b.txt was written first.
  assert.deepEqual(downloaded.files, [
    { path: "a.bin", content: "AP8=", encoding: "base64" },
    { path: "b.txt", content: "é" },
  ]);
  // The program writes both files before it fails, yet a failed download brings none.
  const missing = await call("downloadWorkflowFilesWithCli", "missing", "latest");
  assert.deepEqual([missing.exitCode, missing.files], [1, []]);
  const left = [...readdirSync(tmpdir()), ...readdirSync(home)];
  // Covers the upload, the rejected one and both downloads.
  assert.deepEqual(
    left.filter((name) => /^orvanta-(upload-my-flow|upload-flow|download)-/.test(name)),
    [],
  );
});

test("a command is cancelled by its id, and a built-in project is never sent", async (t) => {
  const { call, home } = await startWithTool(t, `setInterval(() => {}, 1000);`);
  const upload = call("runOrvantaCli", ["upload", "flow"], home, { requestId: "upload" });
  // The upload may not be known by its id yet, so this asks until there was something to cancel.
  while (!(await call("cancelOrvantaCli", "upload")).cancelled) await pause(10);
  const { cancelled, stderr } = await upload;
  assert.deepEqual([cancelled, stderr], [true, "\nUpload cancelled."]);

  const folder = path.join(home, "builtin");
  mkdirSync(folder);
  writeFileSync(
    path.join(folder, "package.json"),
    `{ "id": "own", "name": "Own", "version": "1.0.0" }`,
  );
  writeFileSync(path.join(folder, "index.ts"), "");
  await registerBuiltinProjectFolder(folder, { builtinId: "own", projectType: "workflow" });
  // Once by the project's id, once by its folder under another name. The tool here doesn't end by
  // itself, so a command that reached it would hang instead of being rejected.
  for (const args of [
    ["publish", "own"],
    ["upload", "other", "--path", folder],
  ]) {
    await assert.rejects(call("runOrvantaCli", args), /"Own" does not allow publish/);
  }
});

test("a parameter form gets an answer, whatever becomes of the resolver", async (t) => {
  // The draft text chooses what happens. Both `marked` and `unmarked` end in "marked", so both
  // exit with 1.
  const application = await startWithTool(
    t,
    `const marker = "__ORVANTA_PARAM_ERROR__";
    const { draftText } = JSON.parse(fs.readFileSync(0, "utf8"));
    if (draftText === "marked") {
      console.error(marker + '{"type":"a","message":"first"}\\n' + marker + '{"type":"b","message":"last"}');
    }
    if (draftText === "unmarked") console.error(" " + marker + "{}\\nno resolver");
    if (draftText === "talkative") console.log("thinking");
    if (draftText === "endless") setInterval(() => {}, 1000);
    console.log(JSON.stringify(args.slice(1)));
    process.exitCode = draftText.endsWith("marked") ? 1 : 0;`,
  );
  const { call } = application;
  const { id } = await openExample(application, "tea-timer");
  const resolve = (draftText: string, projectId = id, requestId?: string) => {
    const request = {
      draftText,
      args: [],
      inputMode: "form" as const,
      trigger: { kind: "init" as const },
      entrypointId: " brew ",
    };
    return call("resolveLocalProjectParams", projectId, request, "en", requestId);
  };
  const failure = (message: string) => ({ type: "workflow_execution", message });
  // The program leaves out its first argument and prints the rest; the spaces around the
  // entrypoint are gone.
  assert.deepEqual(await resolve(""), { ok: true, data: ["--entrypoint", "brew"] });
  // Of two marked lines the last one counts.
  assert.deepEqual(await resolve("marked"), { ok: false, error: { type: "b", message: "last" } });
  // Here the whole of stderr, trimmed, becomes the message.
  assert.deepEqual(await resolve("unmarked"), {
    ok: false,
    error: failure("__ORVANTA_PARAM_ERROR__{}\nno resolver"),
  });
  // An exit code of 0 is not enough: a line printed before the JSON spoils the answer.
  assert.partialDeepStrictEqual(await resolve("talkative"), { ok: false });
  assert.deepEqual(await resolve("", "gone"), {
    ok: false,
    error: failure('Local project "gone" is not imported.'),
  });
  const endless = resolve("endless", id, "r1");
  // Asked at once and without repeating, so the request has to be known by its id from the start.
  assert.deepEqual(await call("cancelOrvantaCli", "r1"), { cancelled: true });
  assert.partialDeepStrictEqual(await endless, { ok: false });
});

test("the structure is read from the editor's files, or from the folder", async (t) => {
  const application = await startTestApplication(t);
  const { call } = application;
  const { id, folderPath } = await openNewProject(application, "");
  const saved = await call("inspectLocalProjectStructure", id, []);
  assert.deepEqual([saved.exitCode, saved.structure!.workflow.dir], [0, folderPath]);
  const source = `export const executor = workflow.defineExecutor({ projectType: "conversation" });`;
  // The project in the folder was made with an empty program, so `conversation` can come from
  // these files alone.
  const edited = await call("inspectLocalProjectStructure", id, [
    { path: "package.json", content: "{}" },
    { path: "index.ts", content: source },
    { path: "node_modules/x/index.ts", content: "not read" },
  ]);
  assert.deepEqual([edited.exitCode, edited.structure!.projectType], [0, "conversation"]);
});
