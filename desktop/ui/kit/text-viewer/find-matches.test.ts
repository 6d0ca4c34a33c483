/*
 * Runs the search on plain strings, without a page, then folds every code point by itself to show
 * that lengths stay, which the places rely on.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { findMatches, foldCase } from "./find-matches.ts";

test("a word is found whatever its case, and where it stands in the text itself", () => {
  // Matches don't overlap: after the one at 4 the search goes on at 6, so that "aa" isn't found at
  // 5.
  const cases: [text: string, query: string, places: number[]][] = [
    ["Error: no error.", " ERROR ", [0, 10]],
    ["aaa aaaa", "aa", [0, 4, 6]],
    ["no\nnow", "o\nn", [1]],
    ["İstanbul, İzmir", "izmir", [10]],
    ["ΟΔΟΣ, οδος", "Οδοσ", [0, 6]],
    ["a b", "  ", []],
  ];
  for (const [text, query, places] of cases) {
    assert.deepEqual(findMatches(foldCase(text), query), places, query);
  }
});

test("no letter changes its length when its case is folded", () => {
  for (let code = 0; code <= 0x10ffff; code += 1) {
    const letter = String.fromCodePoint(code);
    if (foldCase(letter).length !== letter.length) assert.fail(`U+${code.toString(16)}`);
  }
});
