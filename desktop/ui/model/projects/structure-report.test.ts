/*
 * Pins how loosely shaped values are read as a project structure and what is derived from them:
 * conversation or not, default entrypoint, token usage display. The tests build their inputs by
 * spreading a minimal report and a shared entrypoint list into new objects. Results pass from one
 * reader to the next, so a value that isn't recognised as a report must end in the empty answer of
 * each reader checked here.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  isConversationOpen,
  isConversationStructureEnabled,
  isTokenUsageStructureDisplayEnabled,
  readStructureReport,
  readWorkflowStructureDefaultEntrypoint,
  readWorkflowStructureEntrypoint,
  readWorkflowStructureEntrypoints,
  readWorkflowStructureParams,
  type ProjectSummary,
} from "./index.ts";

const bare = { definitions: {}, execution: {} };
/**
 * One entry for each way of setting the display: refused, left out (which counts as shown), and no
 * setting at all, which defers to the project.
 */
const entrypoints = [
  { id: "bake", tokenUsage: { enabled: true, display: false } },
  { id: "sell", tokenUsage: { enabled: true } },
  { id: "rest" },
];

test("a structure is found as it is and inside a record, and nowhere else", () => {
  // Has neither execution nor entrypoints, so its type alone makes it a report.
  const board = { definitions: {}, projectType: "kanban" };
  for (const report of [bare, board, { definitions: {}, entrypoints: [] }]) {
    assert.equal(readStructureReport(report), report);
    // The spread makes the outer record pass as a report too; identity with the inner one proves
    // that `structure` is looked at first.
    assert.equal(readStructureReport({ structure: report, ...report }), report);
  }
  for (const value of [undefined, null, "{}", [bare], { definitions: {} }, { execution: {} }]) {
    assert.equal(readStructureReport(value), undefined);
    assert.equal(isConversationStructureEnabled(value), false);
    assert.deepEqual(readWorkflowStructureEntrypoints(value), []);
    assert.equal(isTokenUsageStructureDisplayEnabled(value), false);
  }
});

test("a project without entrypoints is a conversation, unless its type says otherwise", () => {
  // An empty entrypoint list still counts as having entrypoints; an explicit type outweighs both
  // cases.
  const cases: [fields: object, isConversation: boolean][] = [
    [{}, true],
    [{ entrypoints: [] }, false],
    [{ entrypoints: [], projectType: "conversation" }, true],
    [{ projectType: "workflow" }, false],
    [{ projectType: "kanban" }, false],
  ];
  for (const [fields, isConversation] of cases) {
    assert.equal(isConversationStructureEnabled({ ...bare, ...fields }), isConversation);
  }
  const workflows = [{ id: "p", projectType: "conversation" }] as ProjectSummary[];
  const isOpen = (structure: unknown) =>
    isConversationOpen({ structure, workflows, selectedWorkflow: "p" });
  // With null, the listed project's type answers; a structure that was read overrules it.
  assert.deepEqual([isOpen(null), isOpen({ ...bare, projectType: "workflow" })], [true, false]);
});

test("the default entrypoint is the one that is named, else the first", () => {
  const read = (defaultEntrypoint?: string, list: object[] = entrypoints) =>
    readWorkflowStructureDefaultEntrypoint({ ...bare, defaultEntrypoint, entrypoints: list });
  assert.deepEqual(
    [read("sell"), read("gone"), read(), read("sell", [])],
    ["sell", "bake", "bake", undefined],
  );
});

test("an entrypoint's own setting decides whether token usage is shown, else the project's", () => {
  const workflow = { ...bare, defaultEntrypoint: "sell", entrypoints };
  const shows = (id?: string, fields: object = {}) =>
    isTokenUsageStructureDisplayEnabled({ ...workflow, ...fields }, id);
  const project = { tokenUsage: { enabled: true, display: true } };
  // Without an id, "sell" is looked up as the default. "rest" has no setting and "gone" is not
  // found, so both take the project's.
  assert.deepEqual(
    [shows(), shows("bake"), shows("rest"), shows("rest", project), shows("gone", project)],
    [true, false, false, true, true],
  );
  assert.equal(shows("rest", { tokenUsage: { enabled: "true" } }), false);
  assert.equal(readWorkflowStructureEntrypoint(workflow, "gone"), undefined);
  assert.equal(readWorkflowStructureParams(workflow), undefined);
});
