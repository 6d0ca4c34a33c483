/*
 * Tests the application's life from start to exit in two ways. Most tests call startApplication in
 * this process with a scripted shell, whose events, windows, tray and exit code they drive and
 * read directly. The last two run the main script as a real process and judge it by its output and
 * exit code. All share one temporary folder, in which user data lies under a name of the test's
 * own, so that no test meets the state of another.
 */
import assert from "node:assert/strict";
import { execFile, spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync, mkdirSync, rmSync, statSync, utimesSync, writeFileSync } from "node:fs";
import path from "node:path";
import { after, test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { promisify } from "node:util";
import { WITHOUT_SERVERS } from "@orvanta/testing/application";
import { inBrowser } from "@orvanta/testing/browser";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { createScriptedShell } from "../../shell/scripted-shell.testing.ts";
import { startApplication } from "./index.ts";

const folder = createTemporaryFolder({ after });

const mainScript = path.resolve(import.meta.dirname, "..", "main.ts");

/**
 * The promise is handed back inside an object, not awaited, so that a test can act on the shell
 * while the start is still under way. The environment doesn't include that of the process.
 */
function start(name: string, args: string[] = []) {
  const shell = createScriptedShell({ home: folder });
  const env = { ORVANTA_DESKTOP_USER_DATA_DIR: path.join(folder, name), ...WITHOUT_SERVERS };
  return { shell, host: startApplication({ shell, mainScript, args, env }) };
}

test("closing the window leaves the application running until the user quits", async () => {
  const { shell, host } = start("lifecycle");
  await host;
  assert.equal(shell.windows.length, 1);
  await shell.windows[0]!.close();
  assert.equal(shell.exitCode, undefined);
  assert.equal(shell.windows.length, 0);

  shell.emit("second-instance");
  shell.emit("second-instance");
  assert.equal(shell.windows.length, 1, "one window, however often it is asked for");

  // The tray's menu ends with the entry that quits. Separators are plain strings, so the check
  // below also lets the type system see an entry that can be clicked.
  const quit = shell.tray!.menu.at(-1)!;
  assert.ok(quit !== "separator");
  quit.onClick();
  await shell.windows[0]!.call("answerQuitRequest", false);
  // That something doesn't happen can't be awaited; the pause gives a wrong exit time to show
  // itself.
  await pause(50);
  assert.equal(shell.exitCode, undefined, "the page asks about unsaved work first");
  quit.onClick();
  await shell.windows[0]!.call("answerQuitRequest", true);
  while (shell.exitCode === undefined) await pause(5);
  assert.equal(shell.exitCode, 0);
  assert.equal(shell.tray, undefined);
});

test("a signal asks as well; only who insists while the user is being asked ends the application", async () => {
  const { shell, host } = start("signals");
  await host;
  const window = shell.windows[0]!;
  // Both rounds refuse to quit, but only the first also drops the request. After the second it is
  // still open, so the user counts as being asked when the next signals come.
  for (let count = 1; count <= 2; count += 1) {
    shell.emit("quit-requested");
    while (window.sent.length < count) await pause(5);
    await window.call("answerQuitRequest", false);
    if (count === 1) await window.call("dropQuitRequest");
  }
  // A closed terminal isn't insisting, so the open request survives it; the quit request after it
  // ends the application without an answer from the page.
  shell.emit("terminal-closed");
  await pause(50);
  assert.equal(shell.exitCode, undefined);
  shell.emit("quit-requested");
  while (shell.exitCode === undefined) await pause(5);
});

test("a page that doesn't answer can't keep the application from ending", async (t) => {
  const { shell, host } = start("hanging-page");
  await host;
  // Enabled after the start and before the click, so that the timer set by the click is the one
  // under control. Five seconds then pass at once, and the reset gives the real clock back to the
  // loop below.
  t.mock.timers.enable({ apis: ["setTimeout"] });
  const quit = shell.tray!.menu.at(-1)!;
  if (quit !== "separator") quit.onClick();
  t.mock.timers.tick(5000);
  t.mock.timers.reset();
  while (shell.exitCode === undefined) await pause(5);
});

test("in the background there is only the tray, whose icon opens the window", async () => {
  const { shell, host } = start("background", ["--background"]);
  await host;
  assert.equal(shell.windows.length, 0);
  shell.tray!.onClick();
  const window = shell.windows[0]!;
  // The version is asked of the same window, so the expected value holds for any build. The rest
  // is what a start without any saved connection reports.
  assert.deepEqual(await window.call("getConnectionInfo"), {
    mode: "local",
    releaseChannel: "stable",
    serverUrl: "",
    apiKey: "",
    desktopVersion: await window.call("getDesktopVersion"),
  });
  const { enabled, backgroundArgument } = (await window.call("setDesktopLoginItem", true)) as any;
  assert.deepEqual([enabled, backgroundArgument], [true, "--background"]);
  // Types don't bind what a page sends, so the host has to refuse the text "true" where a boolean
  // belongs.
  await assert.rejects(window.call("setDesktopLoginItem", "true"), {
    message: "Desktop login item enabled must be a boolean.",
  });
  // Every plain object inherits a "constructor". A lookup by name alone would find it, so only the
  // host's own operations may count.
  await assert.rejects(window.call("constructor"), /no operation "constructor"/);
  await shell.quit();
});

test("a second start is heard while the first is not ready yet", async () => {
  const { shell, host } = start("early", ["--background"]);
  // Lets the start run for one turn of the event loop, so that it is under way but not finished
  // when the event comes. The window asserted below must come from that event, since a background
  // start opens none.
  await new Promise(setImmediate);
  shell.emit("second-instance");
  await host;
  assert.equal(typeof (await shell.windows[0]!.call("getDesktopVersion")), "string");
  await shell.quit();
});

test("a second start tells that the sources were updated under the application that runs", async (t) => {
  // The mock collects the output of all starts in this test. The second result would therefore
  // also contain a warning from the first, which the pattern for a single line rules out.
  const { mock } = t.mock.method(process.stderr, "write", () => true);
  const copy = path.join(folder, "copy");
  const write = (file: string) => {
    mkdirSync(path.dirname(path.join(copy, file)), { recursive: true });
    writeFileSync(path.join(copy, file), "");
  };
  // The same folders that the check for changed sources reads. Each must exist, because reading a
  // missing folder throws.
  const rooms = "desktop/host desktop/shell desktop/ui shared runtime cli/src";
  for (const room of rooms.split(" ")) write(`${room}/index.ts`);
  // As an archive from another time zone leaves it.
  const later = new Date(Date.now() + 3_600_000);
  // Only the modification time moves an hour ahead; the change time stays at the present. The
  // check takes the earlier of the two, which lies before `since`, so this file must not count as
  // updated.
  utimesSync(path.join(copy, "shared", "index.ts"), later, later);
  // The pauses on both sides keep the files' times clearly apart from `since`, also where a file
  // system stores them coarsely.
  await pause(20);
  const since = Date.now();
  await pause(20);

  const startAgain = async () => {
    const shell = createScriptedShell({ home: folder });
    // The claim fails as it does when another instance holds the data, which makes this a second
    // start.
    shell.claimInstance = async () => false;
    shell.readOwnedSince = () => since;
    const env = { ORVANTA_DESKTOP_USER_DATA_DIR: path.join(folder, "again") };
    const mainScript = path.join(copy, "desktop", "host", "main.ts");
    await startApplication({ shell, mainScript, args: [], env });
    return mock.calls.map(({ arguments: [text] }) => String(text)).join("");
  };
  // The extension fits, but the file lies in none of the folders that are watched: what a build
  // writes must not cause a warning. The next file lies deep inside desktop/ui and must.
  write("desktop/dist/ui/index.css");
  assert.equal(await startAgain(), "");
  write("desktop/ui/store/index.ts");
  assert.match(
    await startAgain(),
    /^Orvanta still runs in the state before its update\. [^\n]+\n$/,
  );
});

test("a start that fails says in the window what is wrong, and ends with it", async (t) => {
  t.mock.method(process.stderr, "write", () => true);
  const database = path.join(folder, "damaged", "orvanta.sqlite");
  mkdirSync(path.dirname(database));
  // 1200 bytes of text, so that SQLite finds content that isn't its own. An empty file would pass
  // as a new database.
  writeFileSync(database, "no database ".repeat(100));
  // A failure has to be seen, so even a background start opens a window for it.
  for (const args of [[], ["--background"]]) {
    const { shell, host } = start("damaged", args);
    while (shell.windows.length === 0) await pause(10);
    const { servePage } = await shell.windows[0]!.options.page;
    const { body } = await servePage({ method: "GET", url: "/", headers: {} });
    assert.match(String(body), /已损坏/);
    assert.ok(String(body).includes(`"${database}" can't be opened: file is not a database`));
    // The application stays until the user has read the page. Closing the window sets the exit
    // code to 1, and the start then resolves instead of rejecting.
    assert.equal(shell.exitCode, undefined);
    await shell.windows[0]!.close();
    await host;
    assert.equal(shell.exitCode, 1);
  }
});

/**
 * For the tests with real processes. The locale comes after the process's own variables and so
 * wins over that of the machine.
 */
const environment = {
  ...process.env,
  LANG: "en_US.UTF-8",
  LC_ALL: "en_US.UTF-8",
  ORVANTA_DESKTOP_HEADLESS: "1",
};

test("the smoke check prints one line; a start that fails says why, and frees the user's data", async () => {
  const userData = path.join(folder, "smoke");
  const env: NodeJS.ProcessEnv = { ...environment, ORVANTA_DESKTOP_USER_DATA_DIR: userData };
  // Reads `env` at each call, so a variable that is set later in the test reaches the processes
  // started after it.
  const run = (...args: string[]) => promisify(execFile)(process.execPath, args, { env });
  // By the application's folder, as the system starts it at login.
  const check = () => run(path.resolve(mainScript, "../../.."), "--smoke");
  const { stdout, stderr } = await check();
  assert.match(
    stdout,
    /^\{"errCode":0,"errMessage":"","data":\{"status":"ok","mode":"local","sqliteSchemaVersion":\d+\}\}\n$/,
  );
  assert.equal(stderr, "");
  // The data is for its owner alone. The mask drops the bits for the file type: 0o40700 becomes
  // 0o700. Windows has no such modes.
  if (process.platform !== "win32") assert.equal(statSync(userData).mode & 0o777, 0o700);

  const assertFails = (start: Promise<unknown>) =>
    assert.rejects(start, (error: any) => {
      // Nothing may be on the standard output of a failed check, or a caller could take it for a
      // result.
      assert.deepEqual([error.code, error.stdout], [1, ""]);
      assert.match(error.stderr, /^Orvanta could not start: [^\n]+\n$/);
      return true;
    });
  const database = path.join(userData, "orvanta.sqlite");
  // A folder in the database's place can't be opened as a file. The empty file that replaces it
  // later is a valid new database for SQLite.
  rmSync(database);
  mkdirSync(database);
  await assertFails(check());
  rmSync(database, { recursive: true });
  writeFileSync(database, "");
  // A program that shows no window.
  env["ORVANTA_BROWSER"] = process.execPath;
  await assertFails(run(mainScript));
  // Passes only if the failed start let go of the user's data.
  await check();
});

test(
  "without a window it runs on; a second start ends without a word, an interrupt ends it",
  inBrowser,
  async () => {
    const userData = path.join(folder, "twice");
    const env = { ...environment, ORVANTA_DESKTOP_USER_DATA_DIR: userData };
    const first = spawn(process.execPath, [mainScript, "--background"], {
      env,
      stdio: ["ignore", "pipe", "pipe"],
    });
    const output: string[] = [];
    // Both streams go into one list, so that its being empty at the end proves silence on both.
    for (const stream of [first.stdout, first.stderr]) {
      stream.setEncoding("utf8").on("data", (text: string) => output.push(text));
    }
    // The database is there as soon as the first start has taken the user's data.
    while (first.exitCode === null && !existsSync(path.join(userData, "orvanta.sqlite"))) {
      await pause(20);
    }
    // It would have ended by now.
    await pause(500);
    assert.equal(first.exitCode, null);
    // Uses the same user data while the first holds it. A code other than 0 would reject here, so
    // this also proves a clean end.
    const second = await promisify(execFile)(process.execPath, [mainScript], { env });
    assert.deepEqual(second, { stdout: "", stderr: "" });
    first.kill("SIGINT");
    // Code 0 and no signal: the process handled the interrupt and ended by itself instead of being
    // killed by it.
    assert.deepEqual(await once(first, "exit"), [0, null]);
    assert.deepEqual(output, []);
  },
);
