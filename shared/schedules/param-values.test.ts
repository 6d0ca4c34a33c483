/*
 * Checks which fixed values a schedule may give to an entrypoint's parameters. A table runs single
 * values against one parameter at a time and compares the error text, with "" standing for a pass.
 * A second test covers what concerns several parameters together: defaults, missing values and
 * unknown names.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { validateWorkflowScheduleParamValues } from "./index.ts";

type Param = Omit<WorkflowParamDefinition, "name">;

/** What the check says about one value, without the field's name; "" when it passes. */
function verdict(param: Param, value: unknown): string {
  // The parameter is called "p" and the field "in", so messages begin with "in.p ", which is cut
  // off to keep the table short.
  try {
    validateWorkflowScheduleParamValues({ p: value }, [{ name: "p", ...param }], "in");
    return "";
  } catch (error) {
    return (error as Error).message.replace("in.p ", "");
  }
}

test("each value must suit its parameter", () => {
  // Option values are texts. The number 1 therefore matches "1" once it is turned into text.
  const options = [{ value: "a" }, { value: "1" }];
  const range = "must use YYYY-MM-DD/YYYY-MM-DD with a non-decreasing range.";
  // Some passing values look odd: " " is a number because `Number(" ")` is 0, and "0x10" is 16.
  // The text "3" suits a parameter that takes several numbers, since it is checked as one value.
  // With an empty options list "" still passes, because it counts as no value and is not compared
  // with the options.
  const cases: [Param, passing: unknown[], failing: unknown[], message: string][] = [
    [{ type: "number" }, [1, " 12 ", "0x10", " "], ["12px", Infinity, true], "must be a number."],
    [
      { type: "number", multiple: true },
      [[1, "2"], "[1, 2]", "3"],
      [[1, "x"]],
      "must be a number.",
    ],
    [{ type: "boolean" }, [true, 0, " YES ", "off"], [2, "maybe", {}], "must be a boolean."],
    [{}, ["x", 1, false], [["x"], {}], "must be a string-compatible scalar value."],
    [
      { control: "date" },
      ["2024-02-29"],
      ["2023-02-29", "2024-2-29", "0000-01-01", "2024-13-01", 20240101],
      "must use YYYY-MM-DD.",
    ],
    [{ control: "time" }, ["23:59:59"], ["09:30", "24:00:00"], "must use HH:mm:ss."],
    [
      { control: "datetime" },
      ["2024-01-01T00:00:00"],
      ["2024-01-01T00:00:00Z", "2024-01-01 00:00:00"],
      "must use YYYY-MM-DDTHH:mm:ss.",
    ],
    [
      { control: "date-range" },
      ["2024-01-01/2024-01-01"],
      ["2024-01-02/2024-01-01", "2024-01-01", "2024-01-01/2024-01-02/2024-01-03"],
      range,
    ],
    [{ options }, ["a", 1], ["c"], 'contains unsupported option "c".'],
    [
      { options, control: "checkboxes" },
      [["a"], '["a","1"]'],
      [["a", "c"]],
      'contains unsupported option "c".',
    ],
    [{ options: [] }, [""], ["a"], 'contains unsupported option "a".'],
    [{ required: true }, ["x"], [null, "", undefined], "is required."],
    [{ type: "file", multiple: true }, [{ id: "f" }, [1]], [], ""],
  ];
  for (const [param, passing, failing, message] of cases) {
    for (const value of passing) assert.equal(verdict(param, value), "", JSON.stringify(value));
    for (const value of failing)
      assert.equal(verdict(param, value), message, JSON.stringify(value));
  }
});

test("defaults count only where no value is given, and unknown names are listed", () => {
  const params: WorkflowParamDefinition[] = [
    { name: "text", required: true },
    { name: "count", type: "number", defaultValue: "many" },
  ];
  const check = (values: Record<string, unknown>) => () =>
    validateWorkflowScheduleParamValues(values, params);
  // The parameters are checked in the order declared, so the missing text is reported before the
  // bad default of `count`.
  assert.throws(check({}), { message: "schedule.paramValues.text is required." });
  assert.throws(check({ text: "x" }), { message: "schedule.paramValues.count must be a number." });
  // The call itself is the check and must not throw: null counts as given, so the default "many"
  // is not looked at.
  check({ text: "x", count: null })();
  // `text` is missing here too, but unknown names are reported first, in the order in which the
  // values list them.
  assert.throws(check({ b: 1, a: 2 }), {
    message: "schedule.paramValues contains unknown parameter(s): b, a.",
  });
});
