/*
 * Calls the group functions directly instead of starting the command. A board with three sources
 * is read together with the folders that provide two of them, and the locks that come out are then
 * used to check the data grants. After that, a table of wrong groups is read one by one, and each
 * must be refused with its own message.
 */
import assert from "node:assert/strict";
import path from "node:path";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { writeFiles } from "../../../files.testing.ts";
import { createFolder, createProject } from "../../../orvanta-process.testing.ts";
import { readProjectGroupContexts } from "./contexts.ts";
import { resolveExplicitDataGrants } from "./upload.ts";

// No command starts here that would set the language, and the expected messages are in English.
initI18n({ preference: "en" });

/**
 * Takes a single digit: 2 gives an id that ends in 0002, while 10 would make the id one character
 * too long.
 */
const idOf = (number: number) => `2f1d8a9e-0000-4000-8000-00000000000${number}`;
const sourceOf = (id: string, number: number, keyPrefixes = ["a:"]) => ({
  id,
  kind: "workflow-kv",
  projectId: idOf(number),
  keyPrefixes,
});
const writeBoard = (folder: string, id: string, dataSources: object[]) =>
  writeFiles(folder, {
    "package.json": {
      id,
      name: "board",
      orvanta: { projectType: "kanban", kanban: { dataSources } },
    },
  });

test("a group is read from the board's sources and the folders that provide them", async (t) => {
  const home = createFolder(t);
  // Tea and milk come from the same project with different key prefixes; sugar comes from another
  // one, for which no folder is given.
  const sources = [sourceOf("tea", 2), sourceOf("milk", 2, ["m:"]), sourceOf("sugar", 3)];
  const board = writeBoard(path.join(home, "board"), idOf(1), sources);
  const workflow = createProject(t, "");
  writeFiles(workflow, { "package.json": { id: idOf(2), name: "tea" } });
  // A second folder with the same project id, needed for the conflict at the end of the table.
  const copy = writeFiles(createProject(t, ""), { "package.json": { id: idOf(2), name: "tea" } });

  const read = (sourcePath: string, ...dependencyOptions: string[]) =>
    readProjectGroupContexts({ workflowArg: "board", sourcePath, dependencyOptions });

  // The spaces around the id and the folder are trimmed and the trailing slash is resolved away,
  // so both options lead to the same folder.
  const { dependencies, locks } = await read(board, `tea=${workflow}`, ` milk = ${workflow}/`);
  // Two sources of one project give one dependency. It carries the name "milk" because the later
  // context replaces the earlier one under the same project id.
  assert.deepEqual(
    dependencies.map((context) => [context.workflowArg, context.workflowDir]),
    [["milk", workflow]],
  );
  // A source without a folder is not an error; its lock is marked as external.
  assert.deepEqual(
    locks.map(({ sourceId, delivery }) => `${sourceId} ${delivery}`),
    ["tea included", "milk included", "sugar external"],
  );
  // The order follows the requested ids, not the board: sugar's project comes first, and "m:"
  // stands before "a:" because milk is asked for before tea. An external source can be granted as
  // well.
  assert.deepEqual(
    [...resolveExplicitDataGrants(locks, ["sugar", "milk", "tea"])],
    [
      [idOf(3), ["a:"]],
      [idOf(2), ["m:", "a:"]],
    ],
  );
  // Returns a function because assert.throws has to make the call itself.
  const grants =
    (...ids: string[]) =>
    () =>
      resolveExplicitDataGrants(locks, ids);
  // Although the unknown "x" comes first, the repeated "tea" is reported, as repetitions are
  // looked for before any id is looked up.
  assert.throws(grants("x", "tea", "tea"), { message: /^Duplicate .* source id "tea"\.$/ });
  assert.throws(grants("x"), { message: /^Unknown .* source id "x"\.$/ });

  const unbound = writeBoard(path.join(home, "unbound"), "", sources);
  const selfish = writeBoard(path.join(home, "selfish"), idOf(1), [sourceOf("me", 1)]);
  // The folders named x and y don't exist. Those cases still get the message about the option,
  // because the options are checked before a dependency's folder is read.
  const refusals: [group: [sourcePath: string, ...options: string[]], message: RegExp][] = [
    [[workflow], /^A project-group root must be a Kanban project\.$/],
    [[unbound], /^Project-group root package\.json must contain a UUID id\.$/],
    [[selfish], /^Kanban data source "me" cannot reference the project-group root itself\.$/],
    [[board, "tea"], /^Invalid --dependency "tea"; expected/],
    [[board, "=x"], /^Invalid --dependency "=x"; expected/],
    [[board, "tea=x", "tea=y"], /^Duplicate --dependency source id "tea"\.$/],
    [[board, "cake=x"], /^Unknown dependency selection "cake"\.$/],
    [[board, `tea=${board}`], /^Dependency "tea" must be a Workflow project\.$/],
    [
      [board, `sugar=${workflow}`],
      /^Dependency "sugar" package id must match declared projectId ".*3"\.$/,
    ],
    [
      [board, `tea=${workflow}`, `milk=${copy}`],
      /^Project ".*2" is mapped to multiple dependency paths\.$/,
    ],
  ];
  for (const [group, message] of refusals) await assert.rejects(read(...group), { message });
});
