/*
 * Runs tables of parameters and inputs through localWorkflowInputsToArgs, one for the arguments
 * that come out and one for the messages of refusal. Each case names its parameters in one text,
 * which is looked up in a shared set of definitions; their order there is the order of
 * declaration.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { localWorkflowInputsToArgs } from "./run-arguments.ts";

/**
 * Between them these cover the branches of the conversion: "loud" has no flag and gets "--loud"
 * from its name, "tags" takes several values through its control instead of "multiple", and
 * "broken" has a default that is no boolean.
 */
const PARAMS: Record<string, WorkflowParamDefinition> = {
  first: { name: "first", type: "positional" },
  tone: { name: "tone", type: "string", flag: "--tone", defaultValue: "dry" },
  second: { name: "second", type: "positional" },
  count: { name: "count", type: "number", flag: "--count" },
  counts: { name: "counts", type: "number", flag: "--counts", multiple: true },
  tags: { name: "tags", type: "string", flag: "--tags", control: "checkboxes" },
  photo: { name: "photo", type: "file", flag: "--photo", multiple: true },
  quiet: { name: "quiet", type: "boolean", flag: "-q" },
  loud: { name: "loud", type: "boolean", defaultValue: "true" },
  broken: { name: "broken", type: "boolean", defaultValue: "maybe" },
  name: { name: "name", type: "string", flag: "--name", required: true, defaultValue: "Ada" },
};

/**
 * An empty text splits into one empty name, which has no definition and is dropped, so "" stands
 * for an entrypoint without parameters.
 */
const convert = (names: string, inputs: Record<string, unknown>) =>
  localWorkflowInputsToArgs(
    "w",
    inputs,
    names.split(" ").flatMap((name) => PARAMS[name] ?? []),
  );

test("parameter values become the arguments of a run", () => {
  // Flags precede positional values whatever the order of the inputs. A missing "first" still
  // holds its place as "", or "b" would move into it. False is left out for "quiet", but told for
  // "loud", whose default is true. Numbers are checked yet passed on as written: " 12 " keeps its
  // spaces.
  const cases: [params: string, inputs: Record<string, unknown>, args: string[]][] = [
    ["", {}, []],
    [
      "first tone second count",
      { count: " 12 ", second: "b", first: "a", tone: "warm" },
      ["--tone", "warm", "--count", " 12 ", "a", "b"],
    ],
    ["tone count", {}, ["--tone", "dry"]],
    ["tone count", { tone: "", count: null }, ["--tone", ""]],
    ["first second", { second: "b" }, ["", "b"]],
    ["count", { count: "0x10" }, ["--count", "0x10"]],
    ["quiet loud", { quiet: "yes", loud: true }, ["-q", "--loud"]],
    ["quiet loud", { quiet: 0, loud: "off" }, ["--loud", "false"]],
    ["counts", { counts: [1, 2] }, ["--counts", "[1,2]"]],
    ["tags", { tags: "a" }, ["--tags", '["a"]']],
    ["tags", { tags: ' ["a", "b"] ' }, ["--tags", '["a","b"]']],
    ["photo", { photo: "cat.png" }, ["--photo", "cat.png"]],
    ["photo", { photo: { id: "f" } }, ["--photo", '{"id":"f"}']],
    // The run would read "-q false" as one switched-off flag.
    ["quiet first", { quiet: true, first: "false" }, ["-q", "true", "false"]],
  ];
  for (const [params, inputs, args] of cases) assert.deepEqual(convert(params, inputs), args);
});

test("values that don't suit the parameters are refused", () => {
  // The order of the checks shows here: unknown names are reported before a missing required
  // value. An explicit null for "name" is refused although there is a default, and "broken" fails
  // on its default even when the input is fine. The "x" in "counts" passes the conversion to JSON
  // text and is caught only by the validation after it, hence the different wording.
  const cases: [params: string, inputs: Record<string, unknown>, message: string][] = [
    ["", { a: 1 }, 'Workflow "w" entrypoint does not declare params.'],
    ["name", { b: 1, a: 2, name: null }, "Unknown Workflow input(s): b, a."],
    ["name", { name: null }, 'Workflow input "name" is required.'],
    ["quiet", { quiet: "maybe" }, 'Workflow input "quiet" must be a boolean.'],
    ["quiet", { quiet: [1] }, 'Workflow input "quiet" must be a boolean.'],
    ["broken", { broken: true }, 'Workflow input "broken" must be a boolean.'],
    ["count", { count: "12px" }, 'Workflow input "count" must be a number.'],
    ["count", { count: "Infinity" }, 'Workflow input "count" must be a number.'],
    [
      "first second count",
      { first: "--count", second: "b" },
      'Workflow input "first" can\'t be "--count", which is an option of the run.',
    ],
    ["tags", { tags: {} }, 'Workflow input "tags" must be an array or scalar value.'],
    ["counts", { counts: ["1", "x"] }, "Workflow inputs.counts must be a number."],
  ];
  for (const [params, inputs, message] of cases) {
    assert.throws(() => convert(params, inputs), { message });
  }
});
