/*
 * Checks how a run's arguments become parameter values: defaults first, then flags and positionals
 * over them. The tables pin down which parameters hold lists, which hold plain text, and what a
 * repeated flag does.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { parseWorkflowParamValues } from "./index.ts";

test("a default may be written as the value that it is", () => {
  // The double cast lets raw arrays, numbers and booleans pass as defaults; the parser has to turn
  // them into texts, also inside a list.
  const params = [
    { name: "tags", multiple: true, defaultValue: ["a", 1] },
    { name: "count", defaultValue: 3 },
    { name: "loud", defaultValue: false },
  ] as unknown as WorkflowParamDefinition[];
  const values = { tags: ["a", "1"], count: "3", loud: "false" };
  assert.deepEqual(parseWorkflowParamValues(params, []), values);
});

test("arguments fill the declared parameters from left to right", () => {
  const params = [
    { name: "message", flag: "--message", shortFlag: "-m" },
    { name: "loud", flag: "--loud", type: "boolean" as const },
    { name: "tags", flag: "--tags", shortFlag: "-t", multiple: true, defaultValue: "warm" },
    { name: "files", flag: "--files", type: "file" as const, multiple: true },
    { name: "photo", flag: "--photo", type: "file" as const, multiple: false },
    { name: "first", type: "positional" as const, defaultValue: "none" },
    { name: "rest", type: "positional" as const, control: "checkboxes" as const },
  ];
  // `files` starts as a text although it is `multiple`, while `rest` starts as a list because of
  // its checkboxes.
  const defaults = {
    ...{ message: "", loud: "", tags: ["warm"], files: "", photo: "" },
    ...{ first: "none", rest: [] },
  };
  // With "--unknown", "x" and "y", the first two fill `first` and `rest`, and "y" is dropped as no
  // positional is left. The first "--tags" replaces the default "warm"; later ones add to it, and
  // a blank one adds nothing.
  const cases: [args: string[], expected: object][] = [
    [[], {}],
    [["--loud"], { loud: "true" }],
    [["--loud", "false", "-m", "a", "--message", "b"], { loud: "false", message: "b" }],
    [["--loud", "no"], { loud: "true", first: "no" }],
    [["--message"], { message: "" }],
    [["--message", "--loud"], { message: "--loud" }],
    [["--unknown", "x", "y"], { first: "--unknown", rest: ["x"] }],
    [["--tags", '["a", 1]', "--files", '["f"]'], { tags: ["a", "1"], files: '["f"]' }],
    [["--tags", "[a"], { tags: ["[a"] }],
    [["--tags", " "], { tags: [] }],
    [["--tags", "a", "-t", '["b", "c"]', "--tags", ""], { tags: ["a", "b", "c"] }],
    [["--files", "", "--files", "a.csv"], { files: "a.csv" }],
    [["--files", '[{"id":"f"}]', "--files", "[a].csv"], { files: '[{"id":"f"},"[a].csv"]' }],
    [["--photo", "a.png", "--photo", "b.png"], { photo: "b.png" }],
  ];
  for (const [args, expected] of cases) {
    assert.deepEqual(parseWorkflowParamValues(params, args), { ...defaults, ...expected });
  }
});
