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
    await using server = await startServer();
    const env = {
      LLM_TYPE: "anthropic",
      LLM_API_KEY: "any",
      LLM_BASE_URL: `${server.url}/anthropic/v1`,
    };
    const folder = writeFiles(createFolder(t), { "data.txt": "", "letter.txt": "Dear Ada" });
    const letter = path.join(folder, "letter.txt");
    let source = program;
    for (const piece of pieces) {
      if (piece.startsWith("createContext")) {
        source = source.replace("defineEntrypoint({", (start) => start + piece);
        continue;
      }
      const [imports = ""] = /^(import .*\n)+/.exec(piece) ?? [];
      const steps = piece.slice(imports.length);
      const changed = source.replace("async run(input, context) {", (start) => start + steps);
      assert.notEqual(changed, source);
      writeFiles(folder, { "index.ts": imports + changed });
      const { report } = await runJson([folder, "--name", letter], { env });
      const isFine = ["success", "waiting_for_input"].includes(report.status);
      assert.ok(isFine, `${piece}\n${JSON.stringify(report.result)}`);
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
      // A run that waits for an answer has nothing to complain of.
      assert.ok(exitCode === 0 || stderr === "", `${command}\n${stderr}`);
    }
  });

  test("every link leads somewhere", () => {
    for (const page of pages) {
      const links = readPage(page).matchAll(/(?:\]\(|src(?:set)?=")(?!http)([^)"#]+)/g);
      for (const [, link] of links) {
        assert.ok(existsSync(path.join(root, path.dirname(page), link!)), `${page}: ${link}`);
      }
    }
  });
});
