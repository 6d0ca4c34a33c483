/** Projects for tests: folders that disappear with the test, away from the user's own cache. */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import path from "node:path";
import type { TestContext } from "node:test";

const cacheDir = mkdtempSync(path.join(tmpdir(), "orvanta-cache-"));
process.env.ORVANTA_CACHE_DIR = cacheDir;
process.once("exit", () => rmSync(cacheDir, { recursive: true, force: true }));

export function createProject(t: TestContext, files: Record<string, string>): string {
  const folder = mkdtempSync(path.join(tmpdir(), "orvanta-project-"));
  t.after(() => rmSync(folder, { recursive: true, force: true }));
  for (const [name, text] of Object.entries(files)) {
    const file = path.join(folder, name);
    mkdirSync(path.dirname(file), { recursive: true });
    writeFileSync(file, text);
  }
  return folder;
}

/** An entry module whose one workflow has the given body; `settings` go into its entrypoint. */
export function createEntryModule(body: string, { head = "", settings = "" } = {}): string {
  return `${head}
    const main = workflow.defineWorkflow({
      name: "main",
      run: async (input, context) => { ${body} },
    });
    export const executor = workflow.defineExecutor({
      projectType: "workflow",
      defaultEntrypoint: "main",
      entrypoints: [
        workflow.defineEntrypoint({
          id: "main", title: "Main", workflow: main, createInput: (run) => run, ${settings}
        }),
      ],
    });`;
}
