/*
 * Checks that `findFinalJson` finds the JSON object that ends an output, tells where it starts,
 * gives null when there is none, and stays quick on long input.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { findFinalJson } from "./final-json.ts";

test("the report is the object that reaches the end of the output", () => {
  // Braces, quotes and backslashes within strings and keys, which must not count as structure.
  const report = { text: 'a "quoted" } \\" brace { \\', list: [{ deep: {} }, "}"], "{": "\\\\" };
  const json = JSON.stringify(report, null, 2);
  const cases: [output: string, before: string | null][] = [
    [json, ""],
    [`${json}\n\n`, ""],
    [`{"printed":"first"}\n${json}`, '{"printed":"first"}\n'],
    [`an open { and an odd " before\n${json}\n`, 'an open { and an odd " before\n'],
    [`{ "not": closed, ${json}`, '{ "not": closed, '],
    [`${json}\nbye`, null],
    [`"text in quotes"`, null],
    ["a closing }", null],
    [`{"a":1 }}`, null],
    ["[1, 2]", null],
    ["", null],
  ];
  for (const [output, before] of cases) {
    const found = findFinalJson(output);
    // Null stays null here, so one comparison serves both outcomes.
    assert.deepEqual(found && output.slice(0, found.startIndex), before, output);
    if (found) assert.deepEqual(found.value, report);
  }
});

test("a long output full of braces is no burden", () => {
  // 11 million characters with 500,000 open braces: a search that read on to the end from each
  // would take far too long.
  const printed = "{ a line with a brace\n".repeat(500_000);
  const value = { text: printed };
  const startedAt = performance.now();
  assert.equal(findFinalJson(printed + JSON.stringify(value))?.startIndex, printed.length);
  assert.equal(findFinalJson(`${printed}}`), null);
  assert.ok(performance.now() - startedAt < 5000);
});
