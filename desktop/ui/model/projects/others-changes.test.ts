/*
 * Runs keepOthersChanges over a table of merges, from plain texts to nested records and lists. The
 * comparison is strict and deep, so the order of list items counts and that of fields does not.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { keepOthersChanges } from "./index.ts";

test("two who change one thing keep each other's changes, and the later one counts for the same part", () => {
  // In the fourth row mine lacks a and now lacks c: both removals hold, which leaves b.
  const cases: [before: unknown, mine: unknown, now: unknown, expected: unknown][] = [
    ["tea", "tea", "coffee", "coffee"],
    ["tea", "water", "coffee", "water"],
    [
      { a: 1, b: 1 },
      { a: 2, b: 1 },
      { b: 3, a: 1 },
      { b: 3, a: 2 },
    ],
    [{ a: 1, b: 1, c: 1 }, { b: 1, c: 1 }, { a: 1, b: 1 }, { b: 1 }],
    [{ a: { b: 1 } }, { a: { b: 1, mine: 1 } }, { a: { b: 2 } }, { a: { b: 2, mine: 1 } }],
    [
      ["a", "b"],
      ["b", "mine"],
      ["theirs", "b", "a"],
      ["theirs", "b", "mine"],
    ],
    // Nobody knows what was before.
    [undefined, { a: 1, c: ["mine"] }, { a: 2, b: 2, c: [] }, { a: 1, b: 2, c: ["mine"] }],
  ];
  for (const [before, mine, now, expected] of cases) {
    assert.deepEqual(keepOthersChanges(before, mine, now), expected);
  }
});
