/*
 * Drives real shells through a test application: it types commands, then polls the output events
 * until an expected text turns up, so a text that stays away shows as a test that doesn't end.
 * Commands spell words like e''nd, because the terminal also echoes what is typed, and the quotes
 * keep that echo from matching. The last three tests need no application and call the output
 * buffer, the choice of a shell and its environment directly.
 */
import assert from "node:assert/strict";
import { existsSync } from "node:fs";
import { rename } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { isProcessRunning } from "@orvanta/shared/project-files";
import {
  openNewProject,
  startTestApplication,
  type TestApplication,
} from "@orvanta/testing/application";
import { importLocalProjectFolder, registerLocalWorkspaceFolder } from "../local-projects/index.ts";
import { chooseShell } from "./choose-shell.ts";
import { createTerminalEnv } from "./terminal-env.ts";
import { RecentOutput } from "./recent-output.ts";

/**
 * The string is the reason given for skipping on Windows; elsewhere the value is false and the
 * test runs.
 */
const isPosix = { skip: process.platform === "win32" && "asks a POSIX shell" };

function readOutput({ events }: TestApplication, sessionId: string): string {
  const own = events("onTerminalData").filter((output) => output.sessionId === sessionId);
  return own.map(({ data }) => data).join("");
}

async function untilPrinted(
  application: TestApplication,
  sessionId: string,
  text: RegExp,
): Promise<void> {
  while (!text.test(readOutput(application, sessionId))) await pause(10);
}

test("a project has one shell, in its folder, until that ends", isPosix, async (t) => {
  // What npm sets, the `vi` that comes with it and the name of the other terminal must not reach
  // the shell. `npm_config_fund` is a user's setting and must.
  const application = await startTestApplication(t, {
    SHELL: "/bin/sh",
    TERM: "dumb",
    PREFIX: "/elsewhere",
    npm_config_local_prefix: "/elsewhere",
    npm_lifecycle_event: "start",
    npm_execpath: "/elsewhere/npm-cli.js",
    npm_config_engine_strict: "true",
    EDITOR: "vi",
    npm_config_fund: "own",
    TERM_PROGRAM: "elsewhere",
    PATH: "/usr/bin:/bin",
  });
  const { call, events } = application;
  const { id: projectId, folderPath } = await openNewProject(application, "");
  const target = { kind: "project", projectId } as const;
  const open = (columns: number, rows: number) =>
    call("createTerminalSession", target, columns, rows);

  // Both ask before a shell runs and must get the same one. The second size, raised to 2 by 2, is
  // the one that counts.
  const [{ sessionId, cwd, shell }, second] = await Promise.all([open(80.6, 24), open(0, 1.4)]);
  assert.equal(second.sessionId, sessionId);
  assert.deepEqual([cwd, shell], [folderPath, "/bin/sh"]);
  assert.ok(existsSync(path.join(cwd, "node_modules/orvanta/package.json")), "npm finds it here");
  await untilPrinted(application, sessionId, /[$#] /);
  // Between the two equals signs stand variables that must arrive empty, so the line ends in
  // `truecolor==own`.
  await call(
    "writeTerminal",
    sessionId,
    'stty size; echo "$PWD $TERM $COLORTERM=$PREFIX$npm_lifecycle_event$npm_config_local_prefix$npm_config_engine_strict$EDITOR$TERM_PROGRAM=$npm_config_fund"; which orvanta; node -p "String(process.env.PATH.endsWith(path.dirname(process.execPath)))"\r',
  );
  await untilPrinted(application, sessionId, /^2 2\r\n/m);
  await call("resizeTerminal", sessionId, Number.NaN, 30.4);
  await call("writeTerminal", sessionId, "clear; stty size\r");
  // NaN falls back to 100 columns and 30.4 becomes 30 rows; stty names the rows first.
  await untilPrinted(application, sessionId, /^.*30 100\r\n/m);
  const told = `${folderPath} xterm-256color truecolor==own`;
  assert.ok(readOutput(application, sessionId).includes(told));
  assert.match(readOutput(application, sessionId), /node_modules\/\.bin\/orvanta\r\n/);
  const found = "what npm installs beside the Node.js that runs it is found last";
  assert.match(readOutput(application, sessionId), /^true\r$/m, found);

  await call("killTerminal", sessionId);
  const next = await open(80, 24);
  assert.notEqual(next.sessionId, sessionId);
  await call("writeTerminal", next.sessionId, "exit 3\r");
  while (events("onTerminalExit").length === 0) await pause(10);
  const end = { sessionId: next.sessionId, exitCode: 3, signal: undefined };
  assert.deepEqual(events("onTerminalExit"), [end], "nobody hears of one that was killed");
  await call("writeTerminal", next.sessionId, "late");

  // No shell is left to join, so the request has to look up the folder, which is gone.
  await rename(folderPath, `${folderPath}-moved`);
  await assert.rejects(open(80, 24), /missing/);
});

test("a shell waits for a page that lags, and for none that has gone", isPosix, async (t) => {
  const application = await startTestApplication(t, { SHELL: "/bin/sh" });
  const { call, host } = application;
  const { id: projectId, folderPath } = await openNewProject(application, "");
  const target = { kind: "project", projectId } as const;
  const { sessionId } = await call("createTerminalSession", target, 80, 24);
  const countPrinted = () => readOutput(application, sessionId).length;
  // Far more than the 30,000 characters that may wait undrawn. `$$` is the process id of the
  // shell, by which the test sees at its end whether that still runs.
  const print = "head -c 500000 /dev/zero | tr '\\0' x; echo; echo e''nd of $$\r";
  await call("writeTerminal", sessionId, print);
  while (countPrinted() < 20_000) await pause(10);
  // Time for what was already on its way to arrive, so that the count stands still.
  await pause(100);
  const sent = countPrinted();
  assert.ok(sent < 100_000, `it sent ${sent} characters`);
  // This brings what is undrawn below 10,000 again, and the shell goes on.
  await call("acknowledgeTerminalData", sessionId, sent);
  while (countPrinted() === sent) await pause(10);
  // Nothing is acknowledged from here on; the rest still flows, because a shell that isn't shown
  // doesn't wait.
  host.terminals.leavePage();
  await untilPrinted(application, sessionId, /end/);

  const { earlierOutput } = await call("createTerminalSession", target, 80, 24);
  const said = /x\r\nend of (\d+)\r\n.*$/.exec(earlierOutput!);
  assert.ok(said, "whoever comes back sees what was said meanwhile");

  // The folder may have been on the list before it became a project.
  const { folder } = await registerLocalWorkspaceFolder(folderPath);
  const besides = { kind: "folder", folderId: folder.id } as const;
  assert.equal((await call("createTerminalSession", besides, 80, 24)).sessionId, sessionId);
  // Or it has been moved since.
  await rename(folderPath, `${folderPath}-moved`);
  // The session keeps the old path, so the project's id is what ties it to the list now.
  await importLocalProjectFolder(`${folderPath}-moved`);
  await call("removeLocalWorkspaceFolderRegistration", folder.id);
  assert.equal((await call("createTerminalSession", target, 80, 24)).sessionId, sessionId);

  host.terminals.leavePage();
  await call("removeLocalProjectRegistration", projectId);
  // Nobody could come back to it any more.
  while (isProcessRunning(Number(said[1]))) await pause(10);
});

test("a run that writes into all that it has inherited reaches no shell", isPosix, async (t) => {
  const application = await startTestApplication(t, { SHELL: "/bin/sh" });
  const { call } = application;
  // It types a command into every descriptor beyond the standard three; one that led to a terminal
  // would make its shell print `typed`.
  const { id: projectId } = await openNewProject(
    application,
    `const { readdirSync, writeSync } = await import("node:fs");
    for (const descriptor of readdirSync("/dev/fd").map(Number)) {
      try { if (descriptor > 2) writeSync(descriptor, "echo ty''ped\\n"); } catch {}
    }`,
  );
  const { sessionId } = await call("createTerminalSession", { kind: "project", projectId }, 80, 24);
  await call("runLocalProject", projectId, [], { requestId: "one" });
  // Typed after the run has finished, so once `end` appears, the shell has dealt with whatever
  // came before.
  await call("writeTerminal", sessionId, "echo e''nd\r");
  await untilPrinted(application, sessionId, /end/);
  assert.doesNotMatch(readOutput(application, sessionId), /typed/);
});

test("the end of a long output is kept, with the modes that it began in", () => {
  const output = new RecentOutput();
  // One command sets two modes and the next turns 25 off again, so 1049 is left on and 25 off.
  output.add("\x1b[?1049;25h\x1b[?25lfirst\r\n");
  assert.equal(output.read(), "\x1b[?1049;25h\x1b[?25lfirst\r\n");
  // Nearly 800,000 characters, so the beginning is dropped several times and the modes must
  // outlive the text that set them.
  for (let line = 0; line < 50_000; line += 1) output.add(`\x1b[1mline ${line}\r\n`);
  const kept = output.read();
  assert.ok(kept.length < 250_000);
  // The modes come first, one command for each in the order they were first seen, then a line from
  // its beginning.
  assert.ok(kept.startsWith("\x1b[?1049h\x1b[?25l\x1b[1mline "));
  assert.ok(kept.endsWith("line 49999\r\n"));
});

test("the user's own shell is taken, or the best that is there", async () => {
  // Node.js serves as a shell that exists; a path that leads nowhere and a missing setting both
  // fall back.
  const cases: [shell: string | undefined, platform: NodeJS.Platform, expected: RegExp][] = [
    [process.execPath, "linux", /node/],
    ["/nowhere/fish", "linux", /^\/bin\/(zsh|bash|sh)$/],
    [undefined, "darwin", /^\/bin\/(zsh|bash|sh)$/],
  ];
  for (const [SHELL, platform, expected] of cases) {
    assert.match(await chooseShell({ SHELL }, platform), expected);
  }
  if (process.platform === "win32") return;
  assert.equal(await chooseShell({ ComSpec: process.execPath }, "win32"), process.execPath);
  assert.equal(await chooseShell({ ComSpec: "C:\\nowhere.exe" }, "win32"), "cmd.exe");
});

test("PowerShell may start the commands of the application", () => {
  // The variable keeps the spelling `Path`. A second one named PATH would be the same variable to
  // Windows, with another value.
  const env = createTerminalEnv({ Path: "C:\\Windows" }, "C:\\bin", "win32");
  assert.equal(env["PSExecutionPolicyPreference"], "RemoteSigned");
  assert.deepEqual([env["Path"], env["PATH"]], [`C:\\bin${path.delimiter}C:\\Windows`, undefined]);
});
