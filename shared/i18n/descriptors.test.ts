/*
 * Checks which values pass as a descriptor, and in what order a failure is searched for a
 * descriptor or a message.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { isOrvantaI18nDescriptor, readErrorMessage, readOrvantaI18nDescriptor } from "./index.ts";

const COPY = { namespace: "common", key: "copy" };

test("a descriptor names one of the catalogs and a key", () => {
  // "toString" is refused because only the table's own names count, not inherited ones.
  const refused = [
    { ...COPY, namespace: "Common" },
    { ...COPY, namespace: "toString" },
    { ...COPY, key: "  " },
    { ...COPY, values: null },
    { ...COPY, values: [] },
    [COPY],
    "common",
  ];
  for (const value of refused) {
    assert.equal(isOrvantaI18nDescriptor(value), false, JSON.stringify(value));
  }
  assert.ok(isOrvantaI18nDescriptor({ ...COPY, values: { name: 1 } }));
});

test("the search for a descriptor passes over invalid ones and ends in a circle", () => {
  const circle = new Error("circle");
  circle.cause = circle;
  assert.equal(readOrvantaI18nDescriptor(circle), undefined);

  // The blank key is passed over and the circle holds nothing, so the search goes down through
  // error to its cause before it reaches the outer cause.
  const found = readOrvantaI18nDescriptor({
    orvantaI18n: { ...COPY, key: "" },
    metadata: circle,
    error: { cause: { orvantaI18n: COPY } },
    cause: { orvantaI18n: { ...COPY, key: "later" } },
  });
  // Strict equality on objects: the descriptor itself comes back, not a copy.
  assert.equal(found, COPY);
});

test("the first message that is not blank is read", () => {
  // Messages aren't looked for under metadata, though descriptors are; workflowError comes before
  // data.
  const cases: [failure: unknown, message: string | undefined][] = [
    [" text ", "text"],
    [{ message: " ", errMessage: "x" }, "x"],
    [{ data: { message: "later" }, workflowError: { error: "inner" } }, "inner"],
    [{ metadata: { message: "hidden" } }, undefined],
    [null, undefined],
  ];
  for (const [failure, message] of cases) assert.equal(readErrorMessage(failure), message);
});
