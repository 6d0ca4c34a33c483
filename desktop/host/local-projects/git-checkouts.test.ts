/** People work with git in the folders of their projects, and so do their editors. */
import assert from "node:assert/strict";
import { execFileSync, spawnSync } from "node:child_process";
import { appendFileSync, existsSync } from "node:fs";
import { rm } from "node:fs/promises";
import path from "node:path";
import { test } from "node:test";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import {
  importLocalProjectFolder,
  materializeServerProject,
  readWorkflowSourceFilesForTransfer,
  replaceLocalProjectFiles,
} from "./index.ts";
import { createTestHome, workflowFiles } from "./home.testing.ts";

const ID = "00000000-0000-4000-8000-000000000001";

/**
 * Without git, spawnSync doesn't throw but answers a null status, which also counts as a skip.
 */
const skip = spawnSync("git", ["--version"]).status !== 0;

/** Nothing of this machine's own settings counts. */
const env = {
  ...process.env,
  GIT_CONFIG_GLOBAL: path.join(import.meta.dirname, "none"),
  GIT_CONFIG_NOSYSTEM: "1",
};

/**
 * A command that exits with an error throws, so each call checks itself. Name and email are given
 * because the global settings are shut out, and git refuses submodules from local paths unless the
 * file protocol is allowed.
 */
function git(folder: string, ...args: string[]): string {
  const settings = ["user.name=a", "user.email=a@example", "protocol.file.allow=always"];
  const options = settings.flatMap((setting) => ["-c", setting]);
  return execFileSync("git", [...options, ...args], { cwd: folder, env, encoding: "utf8" });
}

/**
 * Adds a line first, since git refuses a commit without changes. Stages notes.md alone, so a moved
 * submodule stays uncommitted.
 */
function commit(folder: string, message: string): void {
  appendFileSync(path.join(folder, "notes.md"), `${message}\n`);
  git(folder, "add", "notes.md");
  git(folder, "commit", "-qm", message);
}

test(
  "a pulled version leaves commits, remotes, submodules and worktrees alone",
  { skip },
  async (context) => {
    const home = await createTestHome(context);
    const other = await home.write("other", {});
    git(other, "init", "-q");
    commit(other, "other");
    const main = await home.write("main", workflowFiles({ id: ID }));
    git(main, "init", "-q");
    git(main, "add", ".");
    commit(main, "first");
    git(main, "submodule", "--quiet", "add", other, "libraries/other");
    git(main, "commit", "-qm", "second");
    const worktree = path.join(home.directory, "worktree");
    git(main, "worktree", "add", "-q", worktree);
    // A new worktree has an empty folder for the submodule until this fills it.
    git(worktree, "submodule", "--quiet", "update", "--init");

    for (const folder of [main, worktree]) {
      const { project } = await importLocalProjectFolder(folder, "replacement");
      const library = path.join(folder, "libraries/other");
      // Holds .git too, as it was before the next commits. Written back in main, it would set the
      // branch to "second" again.
      const published = await readWorkflowSourceFilesForTransfer(folder);
      commit(folder, "third");
      commit(folder, "fourth");
      commit(library, "other, too");
      // Worktrees share their remotes, so a common name would fail the second time round.
      git(folder, "remote", "add", `remote-${path.basename(folder)}`, other);
      const describe = () =>
        [folder, library].flatMap((repository) =>
          [["log", "--all"], ["reflog"], ["remote", "-v"]].map((args) => git(repository, ...args)),
        );
      const before = describe();

      await replaceLocalProjectFiles(project.id, published);
      assert.deepEqual(describe(), before);
      // notes.md is back at "first", without the lines "third" and "fourth" that are committed,
      // and the submodule has a commit that its parent hasn't recorded.
      assert.equal(git(folder, "status", "-s"), " M libraries/other\n M notes.md\n");
      git(folder, "restore", "notes.md");
      // The version that lacks them takes nothing of what is git's, either.
      await replaceLocalProjectFiles(
        project.id,
        published.filter((file) => !file.path.includes("/")),
      );
      // Had the library lost its .git file, git would answer there for the outer repository.
      assert.deepEqual(describe(), before);
      git(folder, "restore", ".");
    }
  },
);

test("no version from a server has git run a command", { skip }, async (context) => {
  await createTestHome(context);
  const own = Object.entries({ ...workflowFiles({ id: ID }), "README.md": "" });
  const files = own.map(([name, content]) => ({ path: name, content }));
  // git status runs the value of core.fsmonitor as a command, so a file "seen" shows that this
  // configuration was read.
  const config = '[core]\n\trepositoryformatversion = 0\n\tfsmonitor = "touch seen; false"\n';
  // The least that git takes for a repository: HEAD, objects and refs. The files called "a" are
  // there because a list of files can't hold an empty folder.
  const createRepository = (folder: string, settings = config): WorkflowSourceFile[] => [
    { path: `${folder}HEAD`, content: btoa("ref: refs/heads/main\n"), encoding: "base64" },
    { path: `${folder}config`, content: settings },
    { path: `${folder}objects/a`, content: "" },
    { path: `${folder}refs/a`, content: "" },
  ];
  const versions = {
    "a folder": createRepository(".git/"),
    "a file": [{ path: ".git", content: "gitdir: x" }, ...createRepository("x/")],
    "the project's folder itself": createRepository("", `${config}\tworktree = .\n`),
  };
  for (const [what, repository] of Object.entries(versions)) {
    const strange = [...files, ...repository];
    const { project } = await materializeServerProject({
      mode: "download",
      sourceProjectId: ID,
      targetDirectoryName: "demo",
      displayName: "Demo",
      serverUrl: "https://server.example",
      files: strange,
    });
    const folder = project.folderPath;
    // Its exit status doesn't matter: there may be no repository at all.
    spawnSync("git", ["status"], { cwd: folder, env });
    assert.equal(existsSync(path.join(folder, "seen")), false, `${what}, downloaded`);
    await replaceLocalProjectFiles(project.id, strange);
    spawnSync("git", ["status"], { cwd: folder, env });
    assert.equal(existsSync(path.join(folder, "seen")), false, `${what}, pulled`);
    // The next version is downloaded under the same name, and must not find this one's files.
    await rm(folder, { recursive: true });
  }
});
