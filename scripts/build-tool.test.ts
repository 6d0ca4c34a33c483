import assert from "node:assert/strict";
import { execFile } from "node:child_process";
import { mkdirSync, symlinkSync, writeFileSync } from "node:fs";
import path from "node:path";
import { test } from "node:test";
import { promisify } from "node:util";
import { canLink, createTemporaryFolder } from "@orvanta/testing/folders";
import { writeTool } from "./build-tool.ts";
import { root } from "./is-outdated.ts";

test("the built tool runs projects as its sources do", async (t) => {
  if (!canLink) return t.skip();
  const folder = createTemporaryFolder(t);
  symlinkSync(path.join(root, "node_modules"), path.join(folder, "node_modules"));
  const tool = path.join(folder, "cli", "out");
  await writeTool(tool);
  const project = path.join(folder, "project");
  mkdirSync(project);
  writeFileSync(path.join(project, "package.json"), `{ "name": "test" }`);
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
    return promisify(execFile)(process.execPath, command, { env }).catch((error) => error);
  };
  const run = await orvanta("run", project);
  assert.deepEqual([run.stdout, run.stderr], ["true 1\n", ""]);
  const structure = JSON.parse((await orvanta("structure", project)).stdout);
  assert.equal(structure.entrypoints[0].title, "Main");
  assert.equal((await orvanta("fly")).stderr, "Unknown orvanta command: fly\n");
});
