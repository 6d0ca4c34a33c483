/*
 * Puts isLetterKey to the test for the letter "s", with presses from several keyboards: each row
 * gives what the key writes, its key code and the answer that is due.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { isLetterKey } from "./letter-keys.ts";

test("a shortcut has the same letter on every keyboard, or its place where there is none", () => {
  // What browsers tell of the key: what it writes, and the code of its place or its letter.
  const cases: [keyboard: string, key: string, keyCode: number, isS: boolean, altKey?: boolean][] =
    [
      ["English", "S", 83, true],
      ["Russian", "ы", 83, true],
      ["Russian", "с", 67, false],
      ["Greek", "σ", 83, true],
      ["Hebrew", "ד", 83, true],
      ["Arabic", "س", 83, true],
      ["Dvorak", "s", 83, true],
      ["Dvorak, in the place of S", "o", 79, false],
      ["any", "F4", 115, false],
      ["Polish, with Alt and Control for AltGr", "ś", 83, false, true],
      ["Russian, the same", "₽", 83, false, true],
    ];
  // The F4 row has 115, which is also the character code of a small "s"; it passes because the
  // letter is compared as "S", 83.
  for (const [keyboard, key, keyCode, isS, altKey = false] of cases) {
    const event = { key, keyCode, altKey } as KeyboardEvent;
    assert.equal(isLetterKey(event, "s"), isS, `${keyboard}: ${key}`);
  }
});
