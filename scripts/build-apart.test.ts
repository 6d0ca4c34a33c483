/*
 * Runs `buildApart` from copies of the scripts, which take the copied folder for the root, as
 * `is-outdated.ts` derives that from its own place. One test follows an error from the forked
 * builder back to the caller; the other kills the caller and waits until the builder is gone too.
 */
import assert from "node:assert/strict";
import { spawn } from "node:child_process";
import { once } from "node:events";
import { cpSync, symlinkSync, writeFileSync } from "node:fs";
import path from "node:path";
import { test, type TestContext } from "node:test";
import { pathToFileURL } from "node:url";
import { canLink, createTemporaryFolder } from "@orvanta/testing/folders";
import { root } from "./is-outdated.ts";

/** The scripts in a folder of their own, where the page was never built. */
function createCheckout(t: TestContext, name: string): string {
  const folder = path.join(createTemporaryFolder(t), name);
  // `is-outdated.ts` imports `../cli/bin/sources.js`, so the scripts alone wouldn't load.
  for (const part of ["scripts", "cli/bin"]) {
    cpSync(path.join(root, part), path.join(folder, part), { recursive: true });
  }
  symlinkSync(path.join(root, "node_modules"), path.join(folder, "node_modules"));
  // With the tool never outdated, the page alone decides whether a builder is forked.
  const tool = `export const isToolOutdated = () => false; export const buildTool = () => {};`;
  writeFileSync(path.join(folder, "scripts/build-tool.ts"), tool);
  return path.join(folder, "scripts");
}

const needsLinks = { skip: !canLink };

test("a build that fails says why", needsLinks, async (t) => {
  const scripts = createCheckout(t, "C#");
  const { buildApart } = await import(pathToFileURL(path.join(scripts, "build-apart.ts")).href);
  // A regular expression is matched against the error as a string, hence the leading "Error: ".
  await assert.rejects(buildApart(), /^Error: The window can't be built in ".+C#": move Orvanta/);
});

test("a build ends with the application that waits for it", needsLinks, async (t) => {
  const scripts = createCheckout(t, "orvanta");
  // This build never settles, and its output reaches the application's pipe, since a forked
  // process inherits stdout.
  writeFileSync(
    path.join(scripts, "build-page.ts"),
    `export const isPageOutdated = () => true;
    export const buildPage = () => new Promise(() => setInterval(console.log, 10, "building"));`,
  );
  const program = `import("./build-apart.ts").then(({ buildApart }) => buildApart())`;
  const application = spawn(process.execPath, ["-e", program], {
    cwd: scripts,
    stdio: ["ignore", "pipe", "inherit"],
  });
  await once(application.stdout, "data");
  // SIGKILL leaves the application no time to clean up: only the closed channel tells the builder
  // to exit.
  application.kill("SIGKILL");
  application.stdout.resume();
  // As long as one of them lives, it holds the other end.
  await once(application.stdout, "end");
});
