import assert from "node:assert/strict";
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import os from "node:os";
import path from "node:path";
import { after, test } from "node:test";
import { setTimeout as sleep } from "node:timers/promises";
import { inBrowser } from "@orvanta/testing/browser";
import { prepareProfile } from "./browser/launch.ts";
import { createDesktopShell, PageFile, type ShellWindowOptions } from "./index.ts";
import { startRecordingServer } from "./recording-server.testing.ts";

const folder = mkdtempSync(path.join(os.tmpdir(), "orvanta-shell-"));
after(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5, retryDelay: 200 }));

/** Stands in for the system's opener, of Linux or macOS, and writes down what it was asked to open. */
const openedFile = path.join(folder, "opened");
for (const name of ["xdg-open", "open"]) {
  writeFileSync(path.join(folder, name), `#!/bin/sh\necho "$1" >> '${openedFile}'\n`);
  chmodSync(path.join(folder, name), 0o755);
}
process.env["PATH"] = `${folder}${path.delimiter}${process.env["PATH"]}`;

/**
 * Reads up to 200 times with 50 ms between, so for about ten seconds. After that it returns a last
 * reading instead of throwing, which leaves the verdict to the caller's assertions.
 */
async function until<T>(read: () => T | Promise<T>, expected: (value: T) => boolean): Promise<T> {
  for (let attempt = 0; attempt < 200; attempt += 1) {
    const value = await read();
    if (expected(value)) return value;
    await sleep(50);
  }
  return read();
}

test("a window shows a page, which reaches the host by its bridge alone", inBrowser, async (t) => {
  const shell = createDesktopShell({ name: "orvanta", headless: true });
  // A window that a failure leaves open would keep this process for ever.
  t.after(() => Promise.all(shell.windows.map((window) => window.close())));
  // The claim comes before the first window because it puts the browser's profile at
  // `data/browser`; without it the shell would make a temporary folder.
  assert.equal(await shell.claimInstance(path.join(folder, "data")), true);
  await shell.ready();

  const frame = shell.schemeAddress("orvanta-kanban://preview/session/index.html");
  const boardRequests: string[] = [];
  shell.handleScheme("orvanta-kanban", ({ url }) => {
    boardRequests.push(url);
    return {
      status: 200,
      headers: { "Content-Type": "text/html" },
      body: `<script>parent.postMessage(Object.keys(window).filter((name) => /bridge|orvanta/i.test(name)), "*")</script>`,
    };
  });
  const options: ShellWindowOptions = {
    title: "orvanta",
    width: 1440,
    height: 900,
    minWidth: 960,
    minHeight: 640,
    background: { light: "#f7f8f7", dark: "#0b0b0c" },
    page: {
      startArguments: ["--language"],
      preload: `(port) => {
          window.ticks = [];
          window.frameGot = new Promise((resolve) => addEventListener("message", (event) => resolve(event.data)));
          window.bridge = { start: port.startArguments, call: (name, ...args) => port.call(name, args) };
          port.listen("tick", (payload) => ticks.push(payload));
        }`,
      servePage: () => ({
        status: 200,
        headers: { "Content-Type": "text/html" },
        body: `<script>window.first = typeof bridge</script><a id="out" href="https://example.com/out">out</a><iframe src="${frame}"></iframe>`,
      }),
      operations(operation, args) {
        if (operation === "fail") throw new Error("There is no such project.");
        if (operation === "open")
          return new PageFile(openedFile, { name: "a.md", mimeType: "a/b" });
        return args;
      },
    },
  };
  const window = shell.createWindow({
    ...options,
    // On a slow machine this one is still at work when the application's page comes.
    startPage: `<script>setInterval(() => { for (const end = Date.now() + 500; Date.now() < end; ); })</script>`,
    page: sleep(1000).then(() => options.page),
  });
  await window.loaded;

  // The page's first script noted this type, so "object" means that the preload had run before it;
  // otherwise it would be "undefined".
  assert.equal(await window.evaluate("first"), "object");
  const permission = `navigator.permissions.query({ name: "clipboard-read" }).then(({ state }) => state)`;
  assert.equal(await window.evaluate(permission), "granted", "nobody is asked about pasting");
  assert.deepEqual(await window.evaluate("bridge.start"), ["--language"]);
  // Three arguments come back: "3", then "undefined", then "7,255". JSON alone would turn
  // undefined into null and the bytes into an object without `join`.
  assert.equal(
    await window.evaluate(
      `bridge.call("echo", 1, undefined, new Uint8Array([7, 255])).then((got) => got.length + String(got[1]) + got[2].join())`,
    ),
    "3undefined7,255",
  );
  assert.equal(
    await window.evaluate(`bridge.call("fail").catch((error) => error.message)`),
    "There is no such project.",
  );
  writeFileSync(openedFile, "é");
  assert.deepEqual(
    await window.evaluate(
      `bridge.call("open").then(async (file) => [file.name, file.type, await file.text()])`,
    ),
    ["a.md", "a/b", "é"],
  );
  // The opener appends to this same path, and its first address would otherwise land right behind
  // the "é".
  rmSync(openedFile);

  for (let count = 0; count < 2000; count += 1) window.send("tick", { count });
  await until(
    () => window.evaluate("ticks.length"),
    (length) => length === 2000,
  );
  assert.equal(await window.evaluate("ticks.every((tick, index) => tick.count === index)"), true);

  assert.deepEqual(await window.evaluate("frameGot"), [], "the board's frame has no bridge");
  assert.deepEqual(boardRequests, ["orvanta-kanban://preview/session/index.html"]);

  const isMac = process.platform === "darwin";
  // The second value is what `dispatchEvent` returns: false once a listener has cancelled the key,
  // true if the browser keeps it. Code 78 is the N key, so outside macOS Ctrl+N is caught on a
  // Cyrillic layout too, while Ctrl+Alt with that key types "ń" and is left alone.
  const keys: [init: KeyboardEventInit, isBrowsers: boolean][] = [
    [{ key: "F12" }, isMac],
    [{ key: "т", keyCode: 78, ctrlKey: true }, isMac],
    [{ key: "ń", keyCode: 78, ctrlKey: true, altKey: true }, true],
    [{ key: "C", keyCode: 67, ctrlKey: true, shiftKey: true }, isMac],
    [{ key: "c", keyCode: 67, ctrlKey: true }, true],
  ];
  for (const [init, isBrowsers] of keys) {
    const event = `new KeyboardEvent("keydown", { cancelable: true, ...${JSON.stringify(init)} })`;
    assert.equal(await window.evaluate(`dispatchEvent(${event})`), isBrowsers, init.key);
  }

  await window.evaluate(`void open("file:///etc/passwd"), void open("mailto:someone@example.com")`);
  await window.evaluate(`void (document.onclick = () => void open("https://example.com/twice"))`);
  // Both clicks reach `document.onclick` and each calls `open`, yet the list below holds that
  // address once.
  for (const clickCount of [1, 2]) {
    for (const type of ["mousePressed", "mouseReleased"]) {
      const press = { type, x: 2, y: 2, button: "left", clickCount };
      await window.command("Input.dispatchMouseEvent", press);
    }
  }
  const { targetInfos } = (await window.command("Target.getTargets")) as {
    targetInfos: { type: string }[];
  };
  const pages = targetInfos.filter(({ type }) => type === "page");
  assert.equal(pages.length, 1, "no empty window covers this one");
  // The handler goes first, or this click would bubble up to it and open the other address again.
  await window.evaluate(`document.onclick = null, document.getElementById("out").click()`);
  const site = await startRecordingServer();
  t.after(site.close);
  // As a menu of the browser does. macOS would give the address to the user's browser by its name.
  const fromMenu = isMac ? [] : [`${site.url}/once`];
  for (const address of fromMenu) {
    // An address under `.localhost` is the shell's own and isn't handed outside, so the list below
    // lacks it.
    await window.command("Target.createTarget", { url: "https://app.orvanta.localhost/" });
    await window.command("Target.createTarget", { url: address });
  }
  // `a+` creates a missing file, so reading before the first opener has run gives an empty text,
  // not an error. The four lines are three addresses and the empty rest after the last newline;
  // sorting makes the openers' order irrelevant.
  const opened = await until(
    () => readFileSync(openedFile, { encoding: "utf8", flag: "a+" }).split("\n").sort(),
    (lines) => lines.length === 4 + fromMenu.length,
  );
  assert.deepEqual(opened, [
    "",
    ...fromMenu,
    "https://example.com/out",
    "https://example.com/twice",
    "mailto:someone@example.com",
  ]);
  assert.deepEqual(site.reached, [], "a link that works once is still good");
  assert.equal(await window.evaluate("ticks.length"), 2000, "the page is still the same one");

  await window.evaluate("void location.reload()");
  // The preload runs again and starts an empty list. An evaluation that fails during the reload
  // counts as undefined, so polling goes on.
  await until(
    () => window.evaluate("ticks.length").catch(() => undefined),
    (length) => length === 0,
  );
  assert.equal(window.isClosed, false, "a reload is not a close");

  // Listening starts before the close, since the event may come before `close()` has settled.
  const allClosed = new Promise<void>((resolve) => void shell.on("all-windows-closed", resolve));
  await window.close();
  await allClosed;
  assert.equal(window.isClosed, true);
  const profile = path.join(folder, "data", "browser");
  assert.equal(prepareProfile(profile), true, "the next window stands where this one stood");

  // The same shell can open a window again after its last one has closed, now without a start
  // page.
  const second = shell.createWindow(options);
  await second.loaded;
  await second.close();
});
