/** Does what the README and the guide tell their readers to do. */
import assert from "node:assert/strict";
import { cpSync, existsSync, globSync, readFileSync } from "node:fs";
import path from "node:path";
import { suite, test } from "node:test";
import { startServer } from "@orvanta/testing/server";
import { writeFiles } from "./files.testing.ts";
import { createFolder, orvanta, runJson } from "./orvanta-process.testing.ts";

const root = path.resolve(import.meta.dirname, "..");
const readPage = (page: string) => readFileSync(path.join(root, page), "utf8");
const pages = ["README.md", ...globSync("guide/*.md", { cwd: root })];

const blocks = readPage("guide/writing-workflows.md").matchAll(/(?<=^```ts\n)[^]*?(?=^```$)/gm);
const [program = "", ...pieces] = Array.from(blocks, String);

suite("the guide", { concurrency: true }, () => {
  test("each piece of code works in the first program", async (t) => {
    let asked = 0;
    const answerModel = () => ({ pieces: [`Answer ${(asked += 1)}`] });
    await using server = await startServer({ answerModel });
    const env = {
      LLM_TYPE: "anthropic",
      LLM_API_KEY: "any",
      LLM_BASE_URL: `${server.url}/anthropic/v1`,
    };
    const folder = writeFiles(createFolder(t), { "data.txt": "", "letter.txt": "Dear Ada" });
    const letter = path.join(folder, "letter.txt");
    let source = program;
    for (const piece of pieces) {
      // What stands in the entrypoint serves every piece after it.
      if (/^\w+: /.test(piece)) {
        source = source.replace("defineEntrypoint({", (start) => start + piece);
        continue;
      }
      const [imports = ""] = /^(import .*\n)+/.exec(piece) ?? [];
      const steps = piece.slice(imports.length);
      const changed = steps.startsWith("export const executor")
        ? source.replace(/export const executor[^]*/, () => steps)
        : source.replace("async run(input, context) {", (start) => start + steps);
      assert.notEqual(changed, source);
      writeFiles(folder, { "index.ts": imports + changed });
      const { report } = await runToEnd([folder, "--name", letter], { cwd: folder, env });
      assert.equal(report.status, "success", `${piece}\n${JSON.stringify(report.result)}`);
      if (!piece.includes("approvals")) continue;
      // The tools have acted once, on what the user has seen.
      const { metadata } = report.resolvedUserInputs![0]!.request!;
      const { file } = metadata!["toolArguments"] as { file: string };
      const log = readFileSync(path.join(folder, "log.txt"), "utf8");
      assert.equal(log, `${file} is deleted.\n`);
    }
  });

  test("the commands work as they stand", async (t) => {
    await using server = await startServer();
    const home = writeFiles(createFolder(t), { "hello/index.ts": program });
    const cwd = path.join(home, "repository");
    cpSync(path.join(root, "examples"), path.join(cwd, "examples"), { recursive: true });
    const commands = pages.flatMap(
      (page) => readPage(page).match(/(?<=npx orvanta )[^`\n]+/g) ?? [],
    );
    for (const command of new Set(commands)) {
      // Names in capitals are for the reader to fill in, and a sign-in is approved on a page.
      if (/\b[A-Z]{2,}\b| login /.test(command)) continue;
      const args = command.match(/"[^"]*"|\S+/g)!.map((word) => word.replaceAll('"', ""));
      const { exitCode, stderr } = await orvanta(args, { cwd, env: server.env });
      // A run that waits for an answer tells how to give it.
      const isAsking = stderr.includes("--resolved-user-inputs-json");
      assert.ok(exitCode === 0 || isAsking, `${command}\n${stderr}`);
    }
  });

  test("every link leads somewhere", () => {
    for (const page of pages) {
      const links = readPage(page).matchAll(/(?:\]\(|src(?:set)?=")(?!http|data:)([^)"#]+)/g);
      for (const [, link] of links) {
        assert.ok(existsSync(path.join(root, path.dirname(page), link!)), `${page}: ${link}`);
      }
    }
  });
});

/** Says yes to whatever the run asks. */
async function runToEnd(args: string[], options: { cwd: string; env: NodeJS.ProcessEnv }) {
  const answers: object[] = [];
  let run = await runJson(args, options);
  while (run.report.pendingUserInput) {
    const { requestId, nodeName, params } = run.report.pendingUserInput;
    const values = Object.fromEntries(params.map(({ name }) => [name, true]));
    answers.push({ requestId, nodeName, values, submittedAt: new Date() });
    const resolved = ["--resolved-user-inputs-json", JSON.stringify(answers)];
    run = await runJson([...args, "--run-id", run.report.runId, ...resolved], options);
  }
  return run;
}
