/*
 * Checks what the static evaluator makes of single expressions. Each key of the table is source
 * text that is put into a small module of its own; the modules are analyzed together, and the
 * value read in each is compared with the table's entry. Results are matched by position, so the
 * modules have to come back in the order in which they were given.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { analyzeScripts } from "./index.ts";

const text = (value: string) => ({ kind: "literal", value });
const source = (source: string) => ({ kind: "expression", source });

const LETTERS = { kind: "array", value: [text("a"), text("b")] };

/** Expressions that follow `const letters = ["a", "b"]; const alias = letters;`. */
const CASES: Record<string, unknown> = {
  '"a\\n"': text("a\n"),
  "`plain`": text("plain"),
  "`with ${letters}`": source("`with ${letters}`"),
  "0x10": { kind: "literal", value: 16 },
  "1_000": { kind: "literal", value: 1000 },
  "-1": source("-1"),
  null: { kind: "literal", value: null },
  '("a" as const)!': text("a"),
  "(1 + 2)": source("1 + 2"),
  "[1, , ...letters]": {
    kind: "array",
    value: [{ kind: "literal", value: 1 }, source(""), source("...letters")],
  },
  "(x) => x /* not part of it */": { kind: "function", source: "(x) => x" },
  letters: { kind: "variable", name: "letters", resolved: LETTERS },
  later: { kind: "variable", name: "later" },
  '["a", "b"].join("-")': text("a-b"),
  "letters.join()": text("a,b"),
  // Only one step: the list behind a second name is not looked for.
  "alias.join()": source("alias.join()"),
  '["a", letters].join()': source('["a", letters].join()'),
  "{ a: 1, ...x, 'b': 2, ...y, a: 3, [c]: 4, get d() { return 5 }, m() {}, letters }": {
    kind: "object",
    value: {
      a: { kind: "literal", value: 3 },
      "...2": source("...x"),
      b: { kind: "literal", value: 2 },
      "...4": source("...y"),
      m: { kind: "function", source: "m() {}" },
      letters: { kind: "variable", name: "letters", resolved: LETTERS },
    },
  },
  '{ "__proto__": 1 }': {
    kind: "object",
    value: JSON.parse('{ "__proto__": { "kind": "literal", "value": 1 } }'),
  },
};

test("expressions are read as far as they are written out", () => {
  // `later` is declared after `value`, and its case expects no resolved value; `letters` and
  // `alias` stand before it.
  const modules = analyzeScripts(
    "/project",
    Object.keys(CASES).map((expression, index) => ({
      path: `/project/${index}.ts`,
      text: `const letters = ["a", "b"]; const alias = letters; const value = ${expression}; const later = 1;`,
    })),
  );
  for (const [index, expression] of Object.keys(CASES).entries()) {
    // Index 2 is `value`, since `letters` and `alias` are the first two constants of the module.
    const value = modules[index]!.analysis.structureVariables[2]!.value;
    // JSON leaves out a `resolved` that is undefined, which a strict deep comparison would count
    // as a difference, and it makes the order of members count.
    assert.equal(
      JSON.stringify(value, null, 1),
      JSON.stringify(CASES[expression], null, 1),
      expression,
    );
  }
});
