/*
 * Pins where a text that matches the id pattern is still refused, and that the assertion and the
 * UUID check trim their input while `isSafeWorkflowId` takes it as it stands.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { assertSafeWorkflowId, isSafeWorkflowId, isWorkflowUuid } from "./index.ts";

test("only ids that can name a registered project are safe", () => {
  for (const id of ["a", "A.b_1-c", "..a"]) assert.equal(isSafeWorkflowId(id), true, id);
  for (const id of ["", ".", "..", "a/b", "a\\b", " a", "a\n", "é"]) {
    assert.equal(isSafeWorkflowId(id), false, id);
  }
  assert.equal(assertSafeWorkflowId(" a "), "a");
  assert.throws(() => assertSafeWorkflowId(" .. ", "folder id"), {
    message: 'Invalid folder id " .. ".',
  });
});

test("server projects have a UUID of version 1 to 5", () => {
  assert.equal(isWorkflowUuid(" 0B7C8F0E-5a9c-4c1d-9f3e-2a1b3c4d5e6f "), true);
  // The third group starts with 7 here, outside the 1 to 5 that the pattern admits.
  assert.equal(isWorkflowUuid("0b7c8f0e-5a9c-7c1d-9f3e-2a1b3c4d5e6f"), false);
});
