/*
 * Builds the command-line tool into temporary folders and starts it as a process of its own. The
 * first test runs a small project with the result; the second changes sources step by step and
 * watches whether `orvanta.js` still chooses the built files.
 */
import assert from "node:assert/strict";
import { execFile } from "node:child_process";
import {
  cpSync,
  mkdirSync,
  readFileSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from "node:fs";
import path from "node:path";
import { test } from "node:test";
import { promisify } from "node:util";
import { canLink, createTemporaryFolder } from "@orvanta/testing/folders";
import { writeTool } from "./build-tool.ts";
import { root } from "./is-outdated.ts";

test("the built tool runs projects as its sources do", async (t) => {
  if (!canLink) return t.skip();
  const folder = createTemporaryFolder(t);
  // The bundle leaves `typescript` and `oxc-transform` external, so they must be found from the
  // folders above it.
  symlinkSync(path.join(root, "node_modules"), path.join(folder, "node_modules"));
  const tool = path.join(folder, "cli", "out");
  await writeTool(tool);
  const project = path.join(folder, "project");
  mkdirSync(project);
  writeFileSync(path.join(project, "package.json"), `{ "name": "test" }`);
  // Prints "true 1" only if the imported library is the very one behind the global `workflow`, and
  // if the enum, which is more than a type to strip, was compiled.
  writeFileSync(
    path.join(project, "index.ts"),
    `import { createOutputNode } from "orvanta";
    enum Taste { Sweet = 1 }
    const show = createOutputNode({ name: "shown" });
    const main = workflow.defineWorkflow({
      name: "main",
      run: async (_args, context) => {
        const isSame = createOutputNode === workflow.createOutputNode;
        await workflow.runNode(show, [isSame, Taste.Sweet].join(" "), context);
        return { errCode: 0, errMessage: "" };
      },
    });
    export const executor = workflow.defineExecutor({
      projectType: "workflow",
      defaultEntrypoint: "main",
      entrypoints: [workflow.defineEntrypoint({ id: "main", title: "Main", workflow: main, createInput: () => [] })],
    });`,
  );
  const env = { PATH: process.env["PATH"], HOME: folder, ORVANTA_LOCALE: "en" };
  const orvanta = async (...args: string[]) => {
    const command = [path.join(tool, "index.js"), ...args];
    // A rejected `execFile` carries stdout and stderr as well, so a command that fails is examined
    // like one that succeeds.
    return promisify(execFile)(process.execPath, command, { env }).catch((error) => error);
  };
  const run = await orvanta("run", project);
  assert.deepEqual([run.stdout, run.stderr], ["true 1\n", ""]);
  const structure = JSON.parse((await orvanta("structure", project)).stdout);
  assert.equal(structure.entrypoints[0].title, "Main");
  assert.equal((await orvanta("fly")).stderr, "Unknown orvanta command: fly\n");
});

test("the command runs the built tool as long as it is what its sources say", async (t) => {
  if (!canLink) return t.skip();
  const folder = createTemporaryFolder(t);
  const place = (name: string) => path.join(folder, name);
  // A real copy, because the test rewrites `start.js` in it; the rest is only linked and must not
  // be written to.
  cpSync(path.join(root, "cli/bin"), place("cli/bin"), { recursive: true });
  for (const name of ["node_modules", "cli/src", "runtime", "shared", "scripts"]) {
    symlinkSync(path.join(root, name), place(name));
  }
  await writeTool(place("cli/out"));
  // The output isn't among the noted sources, so replacing it doesn't make the build outdated, and
  // "built" shows which of the two ran.
  writeFileSync(place("cli/out/index.js"), `console.log("built");`);
  // The empty default keeps the caller's own variables, such as `WORKFLOW_LOCAL_SOURCE_MODE`, away
  // from the command.
  const runsBuiltTool = async (env = {}) => {
    const command = [place("cli/bin/orvanta.js"), "help"];
    const { stdout } = await promisify(execFile)(process.execPath, command, { env });
    return stdout === "built\n";
  };
  assert.ok(await runsBuiltTool(), "a copy of a source has another time, but says the same");
  assert.ok(!(await runsBuiltTool({ WORKFLOW_LOCAL_SOURCE_MODE: "1" })));

  const source = place("cli/bin/start.js");
  const text = readFileSync(source, "utf8");
  // Both words have four letters, so the size stays, and the time is set to 1970: only the
  // checksum can tell the difference.
  writeFileSync(source, text.replace("Runs", "Uses"));
  utimesSync(source, 0, 0);
  assert.ok(!(await runsBuiltTool()), "an older file of the same size is another one");
  writeFileSync(source, text);
  assert.ok(await runsBuiltTool());
  // Removes the link, not the scripts behind it; `scripts/build-tool.ts` is one of the noted
  // sources.
  rmSync(place("scripts"));
  assert.ok(!(await runsBuiltTool()), "a source is gone");
});
