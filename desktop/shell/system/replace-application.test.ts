/*
 * Runs the whole replacement for macOS on systems other than Windows, with small shell scripts in
 * place of Apple's tools. A temporary folder holds an installed version 1 and two packages, one by
 * the same signer and one by another. The foreign one must be refused, and the good one may change
 * the application only once the prepared function is called.
 */
import assert from "node:assert/strict";
import { chmodSync, existsSync, readdirSync, readFileSync } from "node:fs";
import path from "node:path";
import { test } from "node:test";
import { setTimeout as pause } from "node:timers/promises";
import { createTemporaryFolder } from "@orvanta/testing/folders";
import { prepareReplacement } from "./replace-application.ts";

/** The tools of macOS, as far as they are used. A package is a folder here, and a signature a file in it. */
const TOOLS = {
  ditto: `cp -r "$3/." "$4"`,
  codesign: `case "$1" in -d) echo "# designated => $(cat "$3/signer")" ;; *) [ "$5" = "=$(cat "$6/signer")" ] ;; esac`,
  open: `touch "$1/started"`,
};

test(
  "macOS: a newer bundle takes the place of the old one, unless somebody else has signed it",
  { skip: process.platform === "win32" },
  async (t) => {
    const folder = createTemporaryFolder(t, {
      "Applications/Orvanta.app/version": "1",
      "Applications/Orvanta.app/signer": "anchor us",
      "good.zip/Orvanta.app/version": "2",
      "good.zip/Orvanta.app/signer": "anchor us",
      "foreign.zip/Orvanta.app/version": "3",
      "foreign.zip/Orvanta.app/signer": "anchor them",
      ...Object.fromEntries(
        Object.entries(TOOLS).map(([name, script]) => [`bin/${name}`, `#!/bin/sh\n${script}\n`]),
      ),
    });
    for (const name of Object.keys(TOOLS)) chmodSync(path.join(folder, "bin", name), 0o755);
    const { PATH } = process.env;
    // The scripts come first in the search path, so they win over real tools; the helper shell
    // inherits the path and finds `open` there too.
    process.env["PATH"] = `${path.join(folder, "bin")}${path.delimiter}${PATH}`;
    t.after(() => (process.env["PATH"] = PATH));

    const application = path.join(folder, "Applications", "Orvanta.app");
    // No process has the given number, so the helper's waiting loop ends at once.
    const prepare = (name: string) =>
      prepareReplacement({
        application,
        packageFile: path.join(folder, name),
        platform: "darwin",
        processId: NO_PROCESS,
      });
    // The check compares "anchor us" with "anchor them" and fails, before anything has touched the
    // application.
    await assert.rejects(prepare("foreign.zip"), /signature/);

    const replace = await prepare("good.zip");
    assert.equal(readFileSync(path.join(application, "version"), "utf8"), "1");
    replace();
    // The helper runs detached, so only its traces can be watched. `open` is its last step: once
    // the file exists, moving and clearing up are over.
    while (!existsSync(path.join(application, "started"))) await pause(10);
    assert.equal(readFileSync(path.join(application, "version"), "utf8"), "2");
    // Neither the `.new` nor the `.old` bundle may stay behind.
    assert.deepEqual(readdirSync(path.dirname(application)), ["Orvanta.app"]);
  },
);

/** Higher than any process can have. */
const NO_PROCESS = 2 ** 30;
