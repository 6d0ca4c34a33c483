/*
 * Builds small projects from an entry source and an `orvanta` value, then checks what the
 * structure inspection returns or throws. The accepted projects come first, followed by a table of
 * failing ones. The preset cases start from one valid preset, so a changed field or project type
 * is the sole cause of the error.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { createEntryModule, createProject } from "../temporary-project.testing.ts";
import { inspectLocalWorkflowStructure } from "./index.ts";

const preset = {
  id: "nightly",
  title: "Nightly",
  entrypointId: "main",
  timezone: "Europe/Berlin",
  trigger: { kind: "cron", expression: "0 3 * * *" },
  paramValues: { count: 3 },
};

test("a project's structure carries the schedules that its entrypoints can take", (t) => {
  const index = createEntryModule("", {
    settings: `params: [{ name: "count", flag: "--count", type: "number", defaultValue: -3 }]`,
  });
  const conversation = `const reply = workflow.defineWorkflow({ name: "reply", run: async () => {} });
    export const executor = workflow.defineExecutor({
      projectType: "conversation", workflow: reply, createInput: () => ({}),
    });`;
  // With `orvanta` undefined, JSON.stringify drops the key, so package.json holds just the id.
  const inspect = (source: string, orvanta: unknown) =>
    inspectLocalWorkflowStructure({
      workflowDir: createProject(t, {
        "index.ts": source,
        "package.json": JSON.stringify({ id: "demo", orvanta }),
      }),
    });

  const structure = inspect(index, { schedulePresets: [preset] });
  assert.equal(structure.workflow.name, "demo");
  assert.deepEqual(
    structure.schedulePresets?.map(({ id }) => id),
    ["nightly"],
  );
  // The number -3 in the source comes back as the text "-3".
  assert.equal(structure.entrypoints?.[0]?.params?.[0]?.defaultValue, "-3");
  assert.equal(inspect(conversation, undefined).projectType, "conversation");
  // The source is empty here, so the project type can come only from package.json.
  assert.equal(inspect("", { projectType: "kanban" }).projectType, "kanban");

  const failed = "Project schedule preset validation failed:";
  // Messages are compared as whole strings, so a change of wording breaks a case. In the last one,
  // 2:7 is the opening backtick: six characters precede it on the second line, and columns count
  // from 1.
  const cases: [source: string, orvanta: unknown, message: string][] = [
    [index, null, "Project package.json orvanta must be an object."],
    [
      index,
      { schedulePresets: [{ ...preset, entrypointId: "other" }] },
      `${failed} orvanta.schedulePresets entry "nightly" references unknown entrypoint "other".`,
    ],
    [
      index,
      { schedulePresets: [{ ...preset, paramValues: { count: "many" } }] },
      `${failed} orvanta.schedulePresets entry "nightly".paramValues.count must be a number.`,
    ],
    [
      conversation,
      { schedulePresets: [preset] },
      `${failed} Only Workflow projects can declare orvanta.schedulePresets.`,
    ],
    ["export {};", {}, 'Workflow "demo" script validation failed.'],
    // The template ends where the next one begins; behind that, nothing is wrong.
    ["const a = 1,\n  b = `x;\nlog(`text ${a}`);", {}, "index.ts:2:7: Unterminated string"],
  ];
  for (const [source, orvanta, message] of cases) {
    assert.throws(() => inspect(source, orvanta), { type: "input_validation", message });
  }
});
