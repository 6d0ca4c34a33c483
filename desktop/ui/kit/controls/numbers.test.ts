/*
 * Checks how numbers are read, shown and stepped; the marks of each language are passed in, so the
 * language of the machine doesn't count.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { addToNumber, formatNumberValue, readNumberMarks, readNumbers } from "./numbers.ts";

test("a number is read as its writer means it", () => {
  // Two values mean that the text is unclear, none that it is no number. German is listed where it
  // differs: 1.500 may be 1500 there, but 0.500 may not, as no group of thousands begins with 0.
  const cases: [text: string, english: string[], german?: string[]][] = [
    ["1,500", ["1500"], ["1.500"]],
    ["1.500", ["1.500"], ["1500", "1.500"]],
    ["0.500", ["0.500"]],
    ["312,40", ["312.40"]],
    ["1.234,50 €", ["1234.50"]],
    ["CHF 1’234.50", ["1234.50"]],
    ["−1.234.567", ["-1234567"]],
    ["1,00,000", ["100000"]],
    ["6222 0212 3456 7890 123", ["6222021234567890123"]],
    ["１２.５", ["12.5"]],
    ["1e-3", ["1e-3"]],
    ["\u202d1,234\u202c\t", ["1234"], ["1.234"]],
    ["312.40 元", ["312.40"]],
    ["12 34", []],
    ["1, 2", []],
    ["12 Stück", []],
    ["1e999", []],
  ];
  for (const [text, english, german = english] of cases) {
    assert.deepEqual(readNumbers(text, readNumberMarks("en")), english, text);
    assert.deepEqual(readNumbers(text, readNumberMarks("zh")), english, text);
    assert.deepEqual(readNumbers(text, readNumberMarks("de")), german, text);
  }
});

test("a value is shown so that it can be read again", () => {
  for (const locale of ["en", "de", "fa"]) {
    const marks = readNumberMarks(locale);
    assert.deepEqual(readNumbers(formatNumberValue("2.5", marks), marks), ["2.5"], locale);
  }
});

test("a number that is raised or lowered keeps its decimals", () => {
  const sums = [
    addToNumber("2.3", -1),
    addToNumber("-0.50", 1),
    addToNumber("", 1),
    addToNumber("1e-3", 1),
  ];
  // "-0.50" has two decimals and so has its sum; "1e-3" has none written, but its exponent adds
  // three.
  assert.deepEqual(sums, ["1.3", "0.50", "1", "1.001"]);
});
