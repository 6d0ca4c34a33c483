/*
 * Checks the path rules on plain strings, without touching a disk: what is accepted from outside,
 * what is excluded, and what counts as a runtime source.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  isWorkflowRuntimeSourcePath,
  normalizeWorkflowFilePath,
  shouldExcludePackagePath,
} from "./index.ts";

test("a path from outside is normalised or refused", () => {
  assert.equal(normalizeWorkflowFilePath("src\\main.ts"), "src/main.ts");
  assert.equal(normalizeWorkflowFilePath(".//src/main.ts"), "src/main.ts");
  // "./../a" loses its leading "./" and is then refused for "..", while "a/" fails on its empty
  // last segment. The error quotes the path as given, not as normalised.
  const refused = ["", "/etc/x", "C:x", "a/../b", "a//b", "a/./b", "./../a", "a/", "..\\a", "a\0"];
  for (const path of refused) {
    assert.throws(() => normalizeWorkflowFilePath(path), {
      message: `Invalid workflow file path "${path}".`,
      orvantaI18n: { namespace: "cli", key: "invalidWorkflowFilePath", values: { path } },
    });
  }
});

test("a project's own files are told from the machine's", () => {
  const excluded = [
    ".env",
    ".env.local",
    "config/.env.production",
    "build.tmp",
    "a/node_modules/b/c.ts",
    ".git",
    "x/.cache/y",
  ];
  // Directory names are compared with their case, and the .env rule looks at the last segment
  // only, so ".env.local/a" stays in.
  const included = [
    ".env.example",
    "docs/.env.example",
    "Node_Modules/x",
    ".env.local/a",
    ".envrc",
  ];
  assert.deepEqual(
    excluded.filter((path) => !shouldExcludePackagePath(path)),
    [],
  );
  assert.deepEqual(included.filter(shouldExcludePackagePath), []);
});

test("runtime sources are scripts without declarations and tests", () => {
  // "contest.ts" and "latest.tsx" stay because "test" must follow a dot, a slash or the start.
  const sources = ["index.ts", "src\\a.mjs", "contest.ts", "latest.tsx", "a/b.cts", "x/test/a.js"];
  const others = [
    "feature.test.ts",
    "test.ts",
    "src/test.ts",
    "a.spec.tsx",
    "types.d.ts",
    "types.d.mts",
    "a/__tests__/b.ts",
    "node_modules/a.js",
    "main.TS",
    "a.json",
  ];
  assert.deepEqual(
    sources.filter((path) => !isWorkflowRuntimeSourcePath(path)),
    [],
  );
  assert.deepEqual(others.filter(isWorkflowRuntimeSourcePath), []);
});
