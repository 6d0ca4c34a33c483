/*
 * Checks that what showError gives back clears only its own error: it compares the output object,
 * not the text, so a later error with the same message stays.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { showError, useDesktopStore } from "./index.ts";

test("an error is taken back alone, also when another one says the same", () => {
  const readOutput = () => useDesktopStore.getState().output.type;
  const takeBackFirst = showError("The folder is gone.");
  const takeBackSecond = showError("The folder is gone.", 404, { change: { loading: true } });
  takeBackFirst();
  assert.deepEqual([readOutput(), useDesktopStore.getState().loading], ["error", true]);
  takeBackSecond();
  assert.equal(readOutput(), "empty");
});
