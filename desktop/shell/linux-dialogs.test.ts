/*
 * Puts a script named `zenity` first on PATH and checks how the shell starts, repeats and closes
 * Linux dialogs. Each test writes the script anew with the behaviour it needs, while the shell and
 * the file of noted starts are shared, so later tests must count from what is already there.
 */
import assert from "node:assert/strict";
import { chmodSync, readFileSync, writeFileSync } from "node:fs";
import path from "node:path";
import { after, test } from "node:test";
import { setTimeout as sleep } from "node:timers/promises";
import { inBrowser } from "@orvanta/testing/browser";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { createDesktopShell } from "./index.ts";
import { PLAIN_WINDOW } from "./plain-window.testing.ts";

const onLinux = { skip: process.platform !== "linux" && "other systems have dialogs of their own" };

const folder = createTemporaryFolder({ after });
process.env["PATH"] = `${folder}${path.delimiter}${process.env["PATH"]}`;
const shell = createDesktopShell({ name: "orvanta", headless: true });

const askedFile = path.join(folder, "asked");

/** Stands in for the dialogs, writes down where each begins, and does then what the line says. */
function writeDialog(line: string): void {
  const program = path.join(folder, "zenity");
  const note = `for arg; do case "$arg" in --filename=*) echo "$arg" >> '${askedFile}'; esac; done`;
  writeFileSync(program, ["#!/bin/sh", note, line].join("\n"));
  chmodSync(program, 0o755);
}

/** Where the dialogs have begun. */
function readStarts(): string[] {
  const asked = readFileSync(askedFile, { encoding: "utf8", flag: "a+" });
  // "--filename=/shop/" gives "/shop/"; the empty rest after the last newline has no second part
  // and drops out.
  return asked.split("\n").flatMap((line) => line.split("=")[1] ?? []);
}

test("a dialog begins where the last one of its kind has ended", onLinux, async () => {
  const pickFolder = (startDirectory?: string) =>
    shell.pickDirectory({ title: "", startDirectory });
  const pickFiles = () => shell.pickFiles({ title: "", filters: [] });
  const home = `${shell.directories.home}/`;
  writeDialog("echo /shop/tea; echo /shop/milk");
  assert.deepEqual(await pickFiles(), ["/shop/tea", "/shop/milk"]);
  assert.equal(await pickFolder(), "/shop/tea");
  writeDialog("exit 1");
  assert.deepEqual(await pickFiles(), []);
  assert.equal(await pickFolder(), undefined);
  assert.equal(await pickFolder("/documents"), undefined);
  // Files and folders each begin at home the first time. Both then chose "/shop/tea", so both
  // begin next in its parent, "/shop/". A cancelled dialog changes nothing, and a start directory
  // that is passed in wins over the remembered one.
  assert.deepEqual(readStarts(), [home, home, "/shop/", "/shop/", "/documents/"]);
});

test("a dialog that fails in the language of the system is asked in another", onLinux, async () => {
  // Only a run with this locale succeeds, so an answer proves that the dialog was asked a second
  // time.
  writeDialog(`[ "$LC_ALL" = C.UTF-8 ] && echo /shop/tea || exit 255`);
  assert.equal(await shell.pickDirectory({ title: "打开文件夹" }), "/shop/tea");
  writeDialog(`echo "no display" >&2; exit 255`);
  await assert.rejects(shell.pickDirectory({ title: "" }), /no display$/);
});

test(
  "a press into the window closes the dialog that it hides",
  { skip: onLinux.skip || inBrowser.skip },
  async (t) => {
    await shell.claimInstance(path.join(folder, "data"));
    const window = shell.createWindow(PLAIN_WINDOW);
    t.after(() => window.close());
    await window.loaded;
    // `exec` puts `sleep` in the place of the script's shell, so ending the process ends the
    // waiting itself.
    writeDialog("exec sleep 100");
    const before = readStarts().length;
    const untilShown = async (count: number) => {
      while (readStarts().length < before + count) await sleep(10);
    };
    const happens = (...events: string[]) =>
      window.evaluate(events.map((name) => `dispatchEvent(new Event("${name}"))`).join());

    const picked = shell.pickDirectory({ title: "" });
    await untilShown(1);
    // The second press of a double click.
    await happens("blur", "pointerdown");
    // That press came less than 500 ms after the blur, too soon for anybody to have seen the
    // dialog, so it is closed and shown again.
    await untilShown(2);
    // The second dialog's listener waits for a blur first, so a press without one leaves the
    // dialog open.
    await happens("pointerdown");
    assert.equal(await Promise.race([picked, sleep(100, "open")]), "open");
    await happens("blur");
    // From 500 ms after the blur on, a press counts as meant: it closes the dialog for good, and
    // the answer is undefined.
    await sleep(500);
    // A press into a frame is told to the frame alone.
    await window.evaluate(`document.body.appendChild(document.createElement("iframe")).focus()`);
    assert.equal(await picked, undefined);
    assert.equal(readStarts().length, before + 2);
  },
);
