/*
 * Checks how `.env` files fill the process environment and how that changes where projects are
 * looked for. The test builds a repository with a project in it and a second folder, "other", that
 * the project's file names as the repository. It then puts a small environment in place of the
 * real one, enters the project and calls `loadCliEnv` twice. The order matters: the first call
 * leaves variables behind that the second call and the later path checks depend on.
 */
import assert from "node:assert/strict";
import { mkdirSync, realpathSync, writeFileSync } from "node:fs";
import path from "node:path";
import { test } from "node:test";
import { createFolder } from "../../orvanta-process.testing.ts";
import { loadCliEnv } from "./environment.ts";
import { findWorkspaceRepositoryRoot, resolveProjectFolder } from "./repository.ts";

function writeFiles(folder: string, files: Record<string, string>): void {
  for (const [name, text] of Object.entries(files)) {
    mkdirSync(path.dirname(path.join(folder, name)), { recursive: true });
    writeFileSync(path.join(folder, name), text);
  }
}

test("the nearer .env wins, and a variable that is set wins over all", (t) => {
  const { env } = process;
  const cwd = process.cwd();
  t.after(() => {
    process.chdir(cwd);
    process.env = env;
  });
  // `process.cwd()` answers a path with its links resolved, so a temporary folder behind a link,
  // as on macOS, wouldn't equal the expected paths.
  const folder = realpathSync(createFolder(t));
  const repository = path.join(folder, "repository");
  const project = path.join(repository, "workspace", "workflow", "demo");
  writeFiles(folder, { "other/.env": "A=other\nB=other\nC=other\nD=other" });
  writeFiles(repository, {
    "pnpm-workspace.yaml": "",
    "package.json": "{}",
    "workspace/package.json": "{}",
    "workspace/workflow/demo/.env": `A=project\nSET=project\nWORKFLOW_REPO_ROOT=${folder}/other`,
    ".env": 'A=repository\nB="repository" # both\nORVANTA_SERVER_URL=http://named',
  });
  process.env = { SET: "" };
  process.chdir(project);

  assert.equal(findWorkspaceRepositoryRoot(project), repository);
  assert.equal(resolveProjectFolder("tea"), path.join(repository, "workspace/workflow/tea"));
  assert.equal(loadCliEnv(), "http://named");
  const { A, B, C, SET } = process.env;
  // A stands in all three files and the project's is read first; B comes from the repository,
  // without its quotes and the remark behind it; C is left to "other", which is read last.
  assert.deepEqual([A, B, C, SET], ["project", "repository", "other", ""]);
  assert.equal(loadCliEnv(), undefined, "a server that was chosen before");
  // WORKFLOW_REPO_ROOT has come from the project's file by now, so the same name leads to another
  // repository than before the load.
  assert.equal(resolveProjectFolder("tea"), path.join(folder, "other/workspace/workflow/tea"));
  assert.throws(() => resolveProjectFolder("../tea"), /Invalid workflow file path/);
});
