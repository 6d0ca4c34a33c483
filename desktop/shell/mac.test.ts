/** What macOS does differently, shown elsewhere by stand-ins for its programs. */
import assert from "node:assert/strict";
import { chmodSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { after, test, type TestContext } from "node:test";
import { setTimeout as sleep } from "node:timers/promises";
import { inBrowser } from "@orvanta/testing/browser";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { findBrowser } from "./browser/find-browser.ts";
import { createDesktopShell } from "./index.ts";
import { PLAIN_WINDOW } from "./plain-window.testing.ts";
import { createLoginItem } from "./system/login-item.ts";
import { pickDirectory } from "./system/pickers.ts";

const folder = createTemporaryFolder({ after });
const usualPath = process.env["PATH"];
// The folder comes first, so that a `defaults` or `osascript` written into it is found before the
// system's own. The usual path stays behind it, since the scripts themselves call programs such as
// `cat` and `sleep`.
process.env["PATH"] = `${folder}${path.delimiter}${usualPath}`;

function writeProgram(file: string, ...lines: string[]): void {
  mkdirSync(path.dirname(file), { recursive: true });
  writeFileSync(file, ["#!/bin/sh", ...lines].join("\n"));
  chmodSync(file, 0o755);
}

/**
 * Only code that reads `process.platform` while the test runs sees the change; a value taken at
 * import stays as it was. The spread keeps the property's other attributes, so that it can be
 * defined back afterwards.
 */
function pretendMac(t: TestContext): void {
  const platform = Object.getOwnPropertyDescriptor(process, "platform")!;
  Object.defineProperty(process, "platform", { ...platform, value: "darwin" });
  t.after(() => Object.defineProperty(process, "platform", platform));
}

test("the window takes another browser than the one that opens the user's links", () => {
  const env = { HOME: folder };
  for (const name of ["Google Chrome", "Brave Browser"]) {
    writeProgram(path.join(folder, `Applications/${name}.app/Contents/MacOS/${name}`));
  }
  // The list holds two traps for a reader: a nested `LSHandlerRoleAll` of "-" before the real one,
  // and a mail program whose entry has nothing to do with links. With 'LIST' in quotes, the shell
  // expands nothing in the text.
  const handler = (id: string) => `cat <<'LIST'
(
        {
        LSHandlerPreferredVersions =         {
            LSHandlerRoleAll = "-";
        };
        LSHandlerRoleAll = "${id}";
        LSHandlerURLScheme = https;
    },
        {
        LSHandlerRoleAll = "com.apple.mail";
        LSHandlerURLScheme = mailto;
    }
)
LIST`;
  const cases = [
    ["com.google.chrome", "Brave Browser"],
    ["com.brave.browser", "Google Chrome"],
    ["org.mozilla.firefox", "Google Chrome"],
  ] as const;
  for (const [usual, browser] of cases) {
    writeProgram(path.join(folder, "defaults"), handler(usual));
    assert.equal(path.basename(findBrowser(env, "darwin")), browser, usual);
  }
  const chosen = path.join(folder, "Applications/Google Chrome.app");
  const program = path.join(chosen, "Contents/MacOS/Google Chrome");
  assert.equal(findBrowser({ ...env, ORVANTA_BROWSER: chosen }, "darwin"), program);
});

test("what the user's own browser is to open reaches it", inBrowser, async (t) => {
  const openedFile = path.join(folder, "opened");
  const program = path.join(folder, "browser");
  writeProgram(
    program,
    `case "$*" in *--user-data-dir*) exec '${findBrowser()}' "$@";; esac`,
    `echo opened "$@" >> '${openedFile}'`,
  );
  // The program text above already holds the answer of `findBrowser()`, taken before this variable
  // and the platform change. Asked later, it could name the script itself, which would then start
  // itself over and over.
  const previous = process.env["ORVANTA_BROWSER"];
  process.env["ORVANTA_BROWSER"] = program;
  t.after(() => {
    if (previous === undefined) delete process.env["ORVANTA_BROWSER"];
    else process.env["ORVANTA_BROWSER"] = previous;
  });
  pretendMac(t);
  const shell = createDesktopShell({ name: "orvanta", headless: true });
  t.after(() => Promise.all(shell.windows.map((window) => window.close())));
  await shell.claimInstance(path.join(folder, "data"));
  const window = shell.createWindow(PLAIN_WINDOW);
  await window.loaded;
  await window.command("Target.createTarget", { url: "https://example.com/mail?id=1" });
  await window.command("Target.createTarget", { url: "chrome://newtab/" });
  // The flag "a+" creates the file when nothing has been opened yet, instead of failing. An empty
  // file splits into one empty string, so the count reaches 2 only with the second line.
  const read = () => readFileSync(openedFile, { encoding: "utf8", flag: "a+" }).trim().split("\n");
  while (read().length < 2) await sleep(50);
  // Two processes write these lines, in either order. The new-tab address isn't handed over, so
  // that call leaves a bare "opened".
  assert.deepEqual(read().sort(), ["opened", "opened https://example.com/mail?id=1"]);
});

test("an application that starts at login finds what the user's shell finds", async (t) => {
  const { mock } = t.mock.method(console, "warn", () => {});
  const directories = { home: folder, documents: folder, appData: folder };
  // What the start-up files leave running holds the output open.
  const startUp = `sleep 100 & echo $! > '${folder}/left'; printf Welcome; export PATH=/opt/own/bin:/bin`;
  const ask = async (platform: NodeJS.Platform, ...files: string[]) => {
    writeProgram(path.join(folder, "shell"), ...files, 'eval "$2"');
    const item = createLoginItem({ name: "o", directories, program: "o", platform });
    const env = { PATH: "/usr/bin", SHELL: path.join(folder, "shell"), KEPT: "as it was" };
    await item.completeEnvironment(env);
    return env;
  };
  // KEY has a line break in its value, which an answer read line by line would tear apart. KEPT
  // must lose to the value already there, and SHLVL must not come over at all.
  const keys = `export KEY='two\nlines' KEPT=another SHLVL=7`;
  const found = {
    PATH: "/opt/own/bin:/bin",
    SHELL: path.join(folder, "shell"),
    KEPT: "as it was",
    KEY: "two\nlines",
  };
  assert.deepEqual(await ask("linux", `[ "$1" = -ic ] || exit`, startUp, keys), found);
  process.kill(Number(readFileSync(path.join(folder, "left"), "utf8")));
  assert.equal(mock.callCount(), 0);
  // One that says nothing when it is interactive.
  const onMac = await ask("darwin", `[ "$1" = -lc ] || exit`, "PATH=/opt/own/bin:/bin", keys);
  assert.deepEqual(onMac, { ...found, LC_CTYPE: "UTF-8" });
  // The script leaves at once for flags other than -lc, so an earlier try got no answer; that
  // accounts for the one warning.
  assert.equal(mock.callCount(), 1);
});

test("start at login stays on as an older version has left it, and gets its present form", async () => {
  const directories = { home: folder, documents: folder, appData: folder };
  const item = createLoginItem({ name: "o", directories, program: "o", platform: "darwin" });
  await item.setEnabled(true, ["--background"]);
  const file = path.join(folder, "Library/LaunchAgents/o.plist");
  const text = readFileSync(file, "utf8");
  // Without its ProcessType line the file is like one that was written before that line existed.
  // The call with other arguments answers false; the one with the same arguments answers true and
  // also writes the line back.
  writeFileSync(file, text.replace(/.*ProcessType.*\n/, ""));
  assert.equal(await item.isEnabled(["--other"]), false);
  assert.equal(await item.isEnabled(["--background"]), true);
  assert.equal(readFileSync(file, "utf8"), text);
  await item.setEnabled(false, []);
  assert.equal(await item.isEnabled(["--background"]), false);
});

test("a dialog that fails says why, and one that is cancelled says nothing", async (t) => {
  pretendMac(t);
  writeProgram(path.join(folder, "osascript"), "exit 0");
  assert.equal(await pickDirectory({ title: "" }), undefined);
  // The message is what the program wrote to stderr, without the line break that echo adds.
  writeProgram(path.join(folder, "osascript"), `echo "not allowed" >&2; exit 1`);
  await assert.rejects(pickDirectory({ title: "" }), { message: "not allowed" });
});
