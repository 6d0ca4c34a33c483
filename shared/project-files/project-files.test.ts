/*
 * Runs replacements of project files in temporary folders and compares the whole content of the
 * folder afterwards. The first test makes one move after another fail and expects the old state
 * each time. The next three follow the rules in `.workflowignore`: which local files stay, how old
 * and new rules are joined, and which files are reported as kept. The last one checks the clean-up
 * of folders that ended processes have left.
 */
import assert from "node:assert/strict";
import { spawnSync } from "node:child_process";
import fs, { existsSync } from "node:fs";
import { mkdir, readdir, readFile, rm, symlink, writeFile } from "node:fs/promises";
import { syncBuiltinESMExports } from "node:module";
import { tmpdir } from "node:os";
import path from "node:path";
import { test, type TestContext } from "node:test";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import { canLink, createTemporaryFolder } from "@orvanta/testing/folders";
import {
  removeAbandonedFolders,
  replaceProjectFiles,
  writeWorkflowFilesToFolder,
  type MoveJournal,
} from "./index.ts";

/**
 * Keeps no notes. Moves fail in these tests, but the process lives on and can undo them itself.
 */
const NO_JOURNAL: MoveJournal = { async note() {}, async forget() {} };

/**
 * Holds one of each kind that a replacement treats differently: plain sources, a nested `.git`, an
 * environment file with its example, and installed packages.
 */
const OLD_FILES: WorkflowSourceFile[] = [
  { path: "index.ts", content: "old" },
  { path: "old/a.txt", content: "old" },
  { path: "libraries/other/.git", content: "gitdir: ../../.git/modules/other" },
  { path: "libraries/other/a.txt", content: "old" },
  { path: "libraries/b.txt", content: "old" },
  { path: ".env", content: "A=1" },
  { path: ".env.example", content: "A=" },
  { path: "node_modules/x/package.json", content: "{}" },
];

/**
 * Maps each regular file to its text. Links are not listed, and paths have the system's separator,
 * so expectations for nested files go through `path.join`.
 */
async function readFiles(folder: string): Promise<Record<string, string>> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true });
  const files = entries.filter((entry) => entry.isFile());
  const read = async ({ parentPath, name }: (typeof files)[number]) => {
    const file = path.join(parentPath, name);
    return [path.relative(folder, file), await readFile(file, "utf8")];
  };
  return Object.fromEntries(await Promise.all(files.map(read)));
}

/** Makes the given move of a file fail, and tells whether it was reached. */
function failMove(context: TestContext, failingMove: number) {
  const { renameSync } = fs;
  let moves = 0;
  const rename = context.mock.method(fs, "renameSync", (from: string, to: string) => {
    const isMove = path.basename(to) !== "done"; // The rest is cleaning up.
    // Undoing adds to the count as well, but only one number matches, so the moves back go
    // through.
    if (isMove && (moves += 1) === failingMove) throw new Error("disk failure");
    renameSync(from, to);
  });
  // Modules that import `renameSync` by name see the mock only after this call, and the original
  // again only after the one in the disposer.
  syncBuiltinESMExports();
  return {
    wasReached: () => moves >= failingMove,
    [Symbol.dispose]() {
      rename.mock.restore();
      syncBuiltinESMExports();
    },
  };
}

test("a replacement that fails leaves the project as it was", async (context) => {
  if (!canLink) return context.skip();
  const home = createTemporaryFolder(context);
  const folder = path.join(home, "demo");
  await writeWorkflowFilesToFolder(folder, OLD_FILES, { withGitFiles: true });
  await mkdir(path.join(home, "elsewhere"));
  // The link leads out of the project. The file `.cache/a` below would land in `elsewhere` if it
  // were written through it.
  await symlink(path.join(home, "elsewhere"), path.join(folder, ".cache"));
  const before = await readFiles(folder);
  const files = [
    { path: "index.ts", content: "new" },
    { path: ".env", content: "A=2" },
    { path: "new/a.txt", content: "new" },
    { path: "libraries/other/.git", content: "new" },
    { path: "libraries/other/c.txt", content: "new" },
    { path: ".cache/a", content: "new" },
  ];

  // The first entry has content that cannot be decoded, the second would put a file where a folder
  // stands. Both refusals have to leave the project untouched.
  const refusals: [added: WorkflowSourceFile, message: string][] = [
    [
      { path: "bad.png", content: "A", encoding: "base64" },
      'Invalid base64 content for workflow file "bad.png".',
    ],
    [{ path: "node_modules/x", content: "" }, "Project file path node_modules/x is a directory."],
  ];
  for (const [added, message] of refusals) {
    await assert.rejects(replaceProjectFiles(folder, [...files, added], NO_JOURNAL), { message });
    assert.deepEqual(await readFiles(folder), before);
  }

  // Tries move 1, then 2 and so on, until a run ends before the chosen move is reached. That run
  // is the one that succeeds, and the checks after the loop look at its result.
  let failingMove = 1;
  for (; ; failingMove += 1) {
    // `using` restores the real function at the end of each round, also on `break`.
    using failure = failMove(context, failingMove);
    const replaced = replaceProjectFiles(folder, files, NO_JOURNAL);
    // Waits for the end without throwing, since `wasReached` means something only then. The same
    // promise is examined again below.
    await replaced.catch(() => {});
    if (!failure.wasReached()) break;
    await assert.rejects(replaced, { message: "disk failure" });
    assert.deepEqual(await readFiles(folder), before);
  }
  assert.equal(failingMove, 9); // Five entries leave, and three arrive.
  // `.env` and the nested `.git` keep their old content although new ones arrived. `.env.example`
  // is an ordinary source and is gone.
  assert.deepEqual(await readFiles(folder), {
    "index.ts": "new",
    ".env": "A=1",
    [path.join("new", "a.txt")]: "new",
    [path.join("libraries", "other", ".git")]: "gitdir: ../../.git/modules/other",
    [path.join("libraries", "other", "c.txt")]: "new",
    [path.join("node_modules", "x", "package.json")]: "{}",
  });
  // No staging folder may be left beside the project.
  assert.deepEqual((await readdir(home)).sort(), ["demo", "elsewhere"]);
  assert.deepEqual(await readdir(path.join(home, "elsewhere")), []);
});

test("what the project's rules keep from the server stays, with them where the new ones don't", async (context) => {
  const folder = createTemporaryFolder(context, {
    ".workflowignore": "*.csv\nkeys.json\nlink/",
    ...{ "a.csv": "old", "b.csv": "old", "keys.json": "old", "old.ts": "old" },
    ".git/config": "old",
  });
  if (canLink) await symlink("keys.json", path.join(folder, "link"));
  const files = { "a.csv": "old", "b.csv": "old", "keys.json": "old" };
  const history = { [path.join(".git", "config")]: "old" };
  const replace = (arriving: Record<string, string>) => {
    const sources = Object.entries(arriving).map(([name, content]) => ({ path: name, content }));
    return replaceProjectFiles(folder, sources, NO_JOURNAL);
  };

  // The cases share one folder, so each starts from the rules that the one before has left.
  // Without a second member, the arriving rules are expected as they are. Joined rules usually end
  // with the arriving ones, but `!b*` goes to the front, so that the later `*.csv` still keeps
  // `b.csv`.
  const cases: [arriving: Record<string, string>, rules?: string][] = [
    [{ ".workflowignore": "*.CSV\n/keys.*\nlink" }],
    // Each needs the other's rules.
    [{ ".workflowignore": "*.csv\n!c.csv" }, "*.CSV\n/keys.*\nlink\n*.csv\n!c.csv\n"],
    [{}, "*.CSV\n/keys.*\nlink\n*.csv\n!c.csv\n"],
    // They would undo what keeps the history here, and then what keeps "b.csv".
    [{ ".workflowignore": "!.git" }, "!.git\n.git\n*.CSV\n/keys.*\nlink\n*.csv\n!c.csv\n"],
    [{ ".workflowignore": "!b*" }, "!b*\n!.git\n.git\n*.CSV\n/keys.*\nlink\n*.csv\n!c.csv\n"],
  ];
  for (const [changed, rules = changed[".workflowignore"]] of cases) {
    // These two arrive for places that the local rules keep, so they give way and are reported.
    // `b.csv` stays too but goes unreported, as nothing arrives for it.
    const givingWay = { "a.csv": "new", ...(canLink && { "link/a": "new" }) };
    assert.deepEqual(await replace({ ...givingWay, "new.ts": "", ...changed }), [
      "a.csv",
      ...(canLink ? ["link"] : []),
    ]);
    const arrived = { "new.ts": "", ".workflowignore": rules };
    assert.deepEqual(await readFiles(folder), { ...files, ...history, ...arrived });
  }

  // As PowerShell writes it.
  await writeFile(path.join(folder, ".workflowignore"), "\uFEFFkeys.json\r\n", "utf16le");
  // The old rules have to come out as UTF-8, without the byte order mark and the carriage return,
  // before the new line is added.
  await replace({ ".workflowignore": "*.csv" });
  const rules = { ".workflowignore": "keys.json\n*.csv\n" };
  assert.deepEqual(await readFiles(folder), { ...files, ...history, ...rules });
});

test("what a colleague's new rules name stays, and what they let go comes from the server again", async (context) => {
  const old = { "prices.csv": "old", "data/orders.txt": "mine", "list.tmp": "old" };
  const folder = createTemporaryFolder(context, old);
  // The project starts without rules. First the arriving `*.csv` keeps the local `prices.csv`,
  // which the server doesn't send; then `!prices.csv` releases it, and the server's copy counts
  // from there on. `list.tmp` is named by no rule and is replaced each time.
  const versions: [arriving: Record<string, string>, prices: string][] = [
    [{ ".workflowignore": "data/\n*.csv\n" }, "old"],
    [{ ".workflowignore": "data/\n*.csv\n!prices.csv\n", "prices.csv": "old" }, "old"],
    [{ ".workflowignore": "data/\n*.csv\n!prices.csv\n", "prices.csv": "new" }, "new"],
  ];
  for (const [arriving, prices] of versions) {
    const files = { ...arriving, "list.tmp": "new" };
    const sources = Object.entries(files).map(([name, content]) => ({ path: name, content }));
    await replaceProjectFiles(folder, sources, NO_JOURNAL);
    assert.deepEqual(await readFiles(folder), {
      ...files,
      "prices.csv": prices,
      [path.join("data", "orders.txt")]: "mine",
    });
  }
});

test("a version brings its package, whatever the rules name, and only what differs counts as kept", async (context) => {
  // `*.json` names all of these. `menu.json` arrives with the same text, so it is not reported;
  // the other two differ and are.
  const own = { "menu.json": "same", "prices.json": "old", "tools/package.json": "old" };
  const folder = createTemporaryFolder(context, {
    ...{ ".workflowignore": "*.json", "package.json": "old" },
    ...own,
  });
  const arriving = { "package.json": "new", "prices.json": "new", "tools/package.json": "new" };
  const files = Object.entries({ ...own, ...arriving });
  const sources = files.map(([name, content]) => ({ path: name, content }));
  const kept = await replaceProjectFiles(folder, sources, NO_JOURNAL);
  assert.deepEqual(kept, ["prices.json", "tools/package.json"]);
  // Only the `package.json` at the top is exempt from the rules. The one in `tools` stays as it
  // was.
  assert.equal(await readFile(path.join(folder, "package.json"), "utf8"), "new");
  assert.equal(await readFile(path.join(folder, "tools/package.json"), "utf8"), "old");
});

test("a start removes the folders of killed hosts, and of no other", async (t) => {
  // `spawnSync` returns once the child has ended, so this id belongs to a process that is over.
  // The parent's id, used for the third folder, belongs to one that still runs.
  const { pid } = spawnSync(process.execPath, ["-e", "0"]);
  const names = [
    `orvanta-upload-a-host-${pid}-abcdef`,
    `workflow-assistant-workspace-host-${pid}-abcdef`,
    `orvanta-download-host-${process.ppid}-abcdef`,
  ];
  const folders = names.map((name) => path.join(tmpdir(), name));
  // `force` is needed because two of the folders should already be gone by then.
  t.after(() => Promise.all(folders.map((folder) => rm(folder, { recursive: true, force: true }))));
  for (const folder of folders) await mkdir(path.join(folder, "deep"), { recursive: true });
  await removeAbandonedFolders();
  assert.deepEqual(
    folders.map((folder) => existsSync(folder)),
    [false, false, true],
  );
});
