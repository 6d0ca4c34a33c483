/*
 * Checks how the board section of `package.json` is read and what its data sources then allow. A
 * small helper wraps a section in a package object, and the tests compare either the normalised
 * configuration or the exact error text. The last test passes the parsed sources on to the key
 * lookup, so reading and resolving are tried together.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  createKanbanArtifactEntryPath,
  readKanbanArtifactConfig,
  resolveKanbanWorkflowKvDataSource,
} from "./index.ts";

/**
 * The mixed case is deliberate input: the id has to come back exactly as written.
 */
const PROJECT = "0B7C8F0e-5a9c-4c1d-9f3e-2a1b3c4d5e6f";
const SOURCE = { id: "tasks", kind: "workflow-kv", projectId: PROJECT, keyPrefixes: ["tasks/"] };

const read = (kanban?: unknown) => readKanbanArtifactConfig({ orvanta: { kanban } });

test("paths are normalised and stay inside the project", () => {
  assert.deepEqual(read(), { artifactDir: ".", entry: "index.html", dataSources: [] });
  assert.equal(createKanbanArtifactEntryPath(read()), "index.html");
  // Outer spaces and the trailing separator go, and backslashes become slashes. The extension is
  // accepted in any case, but its spelling is kept.
  const nested = read({ artifactDir: " dist\\web\\ ", entry: "board.HTM" });
  assert.equal(createKanbanArtifactEntryPath(nested), "dist/web/board.HTM");

  const unsafe = "must be a safe project-relative path.";
  const cases: [Record<string, unknown>, string][] = [
    ...["./dist", "../shared", "/abs", "//host", "C:/x", "a//b", "a\0b", "/"].map(
      (artifactDir): [Record<string, unknown>, string] => [{ artifactDir }, unsafe],
    ),
    [{ entry: "." }, unsafe],
    [{ artifactDir: "Node_Modules/x" }, 'must not use reserved directory "Node_Modules".'],
    [{ entry: "index.txt" }, "must point to an HTML file."],
    [{ entry: null }, "must be a non-empty string."],
  ];
  for (const [kanban, message] of cases) {
    // The expected field name is taken from the first key, so a case may set just one.
    const field = `orvanta.kanban.${Object.keys(kanban)[0]}`;
    assert.throws(() => read(kanban), { message: `package.json ${field} ${message}` });
  }
});

test("data sources are read strictly, naming the entry that is wrong", () => {
  const sources = [{ ...SOURCE, id: " tasks ", keyPrefixes: [" tasks/ ", "b"] }];
  assert.deepEqual(read({ dataSources: sources }).dataSources, [
    { ...SOURCE, keyPrefixes: ["tasks/", "b"] },
  ]);

  // Messages are appended directly to `dataSources`, hence the leading space or bracket. The 33
  // nulls show that the number of items is checked before their content, and "a " and "a" are
  // duplicates only once trimmed.
  const cases: [unknown, string][] = [
    [{}, " must be an array."],
    [Array(33).fill(null), " supports at most 32 items."],
    [[SOURCE, null], "[1] must be an object."],
    [[{ ...SOURCE, label: "x" }], "[0] contains unsupported fields."],
    [[{ ...SOURCE, id: "Board" }], "[0].id is invalid."],
    [[SOURCE, SOURCE], ' contains duplicate id "tasks".'],
    [[{ ...SOURCE, kind: "sql" }], "[0].kind is unsupported."],
    [[{ ...SOURCE, projectId: "x" }], "[0].projectId must be a UUID."],
    [[{ ...SOURCE, keyPrefixes: [] }], "[0].keyPrefixes must contain 1 to 32 items."],
    [[{ ...SOURCE, keyPrefixes: ["a", " "] }], "[0].keyPrefixes[1] must be a non-empty string."],
    [[{ ...SOURCE, keyPrefixes: ["a".repeat(1025)] }], "[0].keyPrefixes[0] is invalid."],
    [[{ ...SOURCE, keyPrefixes: ["a ", "a"] }], "[0].keyPrefixes contains duplicates."],
  ];
  for (const [dataSources, message] of cases) {
    assert.throws(() => read({ dataSources }), {
      message: `package.json orvanta.kanban.dataSources${message}`,
    });
  }
});

test("a board reads only keys under the declared prefixes", () => {
  const { dataSources } = read({ dataSources: [SOURCE] });
  // Returns a function that hasn't run yet, as `assert.throws` must make the call itself.
  const resolve = (id: string, key: string) => () =>
    resolveKanbanWorkflowKvDataSource(dataSources, id, key);
  assert.equal(resolve("tasks", "tasks/1")().projectId, PROJECT);
  // The first key differs in case, and the second is shorter than the prefix "tasks/". The third
  // does begin with it, but at 6 + 1020 = 1026 characters it is too long.
  for (const key of ["Tasks/1", "task", `tasks/${"x".repeat(1020)}`]) {
    assert.throws(resolve("tasks", key), { code: "KANBAN_DATA_SOURCE_UNAVAILABLE" });
  }
  assert.throws(resolve("other", "tasks/1"), { code: "KANBAN_DATA_SOURCE_UNAVAILABLE" });
});
