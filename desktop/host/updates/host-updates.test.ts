/*
 * Runs updates through a whole test application, from the page's calls to the shell that would
 * swap the package in. The feed is a small table of files served by a fake send, so check and
 * download go through without a network. What is tested is what lies around the controller: the
 * quit request and the saved configuration.
 */
import assert from "node:assert/strict";
import { createHash } from "node:crypto";
import { mkdir, readFile, rm } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { startTestApplication } from "@orvanta/testing/application";
import type { UpdateSettings } from "./index.ts";

/**
 * Computed from the same text that is served as Orvanta.exe, so the manifest and the package
 * agree; change both together.
 */
const sha512 = createHash("sha512").update("package").digest("base64");
const FILES: Record<string, string> = {
  "latest.yml": `version: 99.0.0\npath: Orvanta.exe\nsha512: ${sha512}`,
  "Orvanta.exe": "package",
};

/** An installed application on Windows, whose feed offers a newer version. */
const INSTALLED: UpdateSettings = {
  isPackaged: true,
  platform: "win32",
  feedHost: "feed.example",
  async send(url) {
    // Only the last part of the address counts, so both channels get the same files. Anything
    // else, such as release notes, is answered with 404.
    const body = FILES[path.posix.basename(url)];
    return new Response(body, { status: body === undefined ? 404 : 200 });
  },
};

test("an update is installed when the application quits for it, and at no other end", async (t) => {
  const application = await startTestApplication(t, {}, { updates: INSTALLED });
  async function install({ call, shell, events }: typeof application) {
    assert.equal((await call("checkForDesktopUpdate")).availableVersion, "99.0.0");
    await call("downloadDesktopUpdate");
    // The status stays "downloaded", because a successful install only asks to quit and changes no
    // state.
    assert.equal((await call("installDesktopUpdate")).status, "downloaded");
    assert.equal(events("onQuitRequested").length, 1);
    await call("answerQuitRequest", false); // The page asks about unsaved work.
    assert.equal(shell.replacement, undefined);
  }

  // The install has been refused by now. Quitting from the last entry of the tray menu must not
  // carry out the replacement that was prepared for it.
  await install(application);
  const quit = application.shell.tray!.menu.at(-1)!;
  if (quit !== "separator") quit.onClick();
  await application.call("answerQuitRequest", true);
  while (application.shell.exitCode === undefined) await pause(5);
  assert.equal(application.shell.replacement, undefined);

  // The restarted application has a new controller, so install checks and downloads again before
  // the quit is accepted.
  const next = await application.restart();
  await install(next);
  await next.call("answerQuitRequest", true);
  // On Windows the readiness names no bundle, so the program's own path is what gets replaced.
  assert.deepEqual(next.shell.replacement, {
    application: process.execPath,
    packageFile: path.join(next.home, "user-data", "updates", "Orvanta.exe"),
  });
});

test("another channel is followed only when it can be saved", async (t) => {
  const { call, home, host } = await startTestApplication(t, {}, { updates: INSTALLED });
  const file = path.join(home, "user-data", "orvanta-desktop.json");
  const { releaseChannel, updateState, connection } = await call(
    "setDesktopReleaseChannel",
    "alpha",
  );
  assert.deepEqual(
    [releaseChannel, updateState.channel, connection.releaseChannel],
    ["alpha", "alpha", "alpha"],
  );
  assert.equal(JSON.parse(await readFile(file, "utf8")).releaseChannel, "alpha");

  await rm(file);
  // A folder that isn't empty now has the configuration file's name, so saving fails. Both the
  // configuration in memory and the controller must stay on alpha.
  await mkdir(path.join(file, "in the way"), { recursive: true });
  await assert.rejects(call("setDesktopReleaseChannel", "stable"));
  assert.equal(host.options.config.releaseChannel, "alpha");
  assert.equal((await call("getDesktopUpdateState")).channel, "alpha");
  await assert.rejects(call("setDesktopReleaseChannel", "beta" as never), {
    message: "Desktop release channel must be stable or alpha.",
  });
});
