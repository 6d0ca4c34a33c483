/*
 * Checks which paths and files count as git's own. Lists of spellings that must be caught stand
 * beside lists of similar names that must not be, so that a looser or a stricter pattern fails on
 * one side. For `HEAD`, the content decides together with the name.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { isGitFile, isGitPath } from "./git-files.ts";

test("a path that some system takes for one of git's is known in every spelling", () => {
  // In `.git .::$DATA` the order of the steps shows: only once the part from the colon on is cut
  // off do the dot and the blank stand at the end, where they are dropped.
  const taken = [
    ".git",
    ".git/config",
    "libraries/other/.git",
    "libraries\\other\\.git\\config",
    ".GIT/config",
    ".Git./config",
    ".git /config",
    ".git . ./config",
    ".git::$INDEX_ALLOCATION/config",
    ".git .::$DATA",
    ".git:stream",
    "git~1/config",
    "GIT~12.",
    "GI2837~1/config", // The short name of ".git" where four others had been given before.
    ".g\u200Cit/config",
    "\uFEFF.git\u202E/config",
    ".gi\u2060t",
  ];
  const others = [
    ".gitignore",
    ".gitattributes",
    ".gitmodules",
    ".github/workflows/a.yml",
    "git",
    "git/config",
    "my.git",
    "x.git/config",
    "..git",
    ".g it",
    " .git",
    "git~a",
    "digit~1",
    "index.ts",
  ];
  assert.deepEqual(
    taken.filter((path) => !isGitPath(path)),
    [],
  );
  assert.deepEqual(others.filter(isGitPath), []);
});

test("a file that makes a repository of any folder is git's, and others of its name are not", () => {
  const id = "0123456789abcdef0123456789ABCDEF01234567";
  const cases: [path: string, content: string, isGits: boolean][] = [
    ["HEAD", "ref: refs/heads/main\n", true],
    ["x/head.", "ref:\t\nrefs/x", true],
    ["x/HEAD", `${id}\n`, true],
    ["HEAD", "Head of the list\n", false],
    ["HEAD.md", "ref: refs/heads/main\n", false],
    ["HEAD/a", "ref: refs/heads/main\n", false],
  ];
  for (const [path, text, isGits] of cases) {
    assert.equal(isGitFile({ path, content: text }), isGits, path);
    // Encoded content has to be decoded before it is judged.
    assert.equal(isGitFile({ path, content: btoa(text), encoding: "base64" }), isGits, path);
  }
});
