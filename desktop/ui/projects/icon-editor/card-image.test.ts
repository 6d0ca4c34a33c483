/*
 * Checks which message key, if any, the image validation gives for a file's type and size,
 * including both ends of the size range.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { validateProjectCardImageFile } from "./card-image.ts";

test("only pictures that every server takes become a project's image", () => {
  const limit = 10 * 1024 * 1024;
  // Without a third entry `undefined` is expected, which means accepted: 10485760 bytes pass,
  // 10485761 don't.
  const cases: [type: string, size: number, issue?: string][] = [
    ["image/png", limit],
    ["image/png", limit + 1, "imageTooLarge"],
    ["image/webp", 0, "imageEmpty"],
    ["image/svg+xml", 5, "imageInvalidType"],
    ["image/gif", 5, "imageInvalidType"],
  ];
  for (const [type, size, issue] of cases) {
    assert.equal(validateProjectCardImageFile({ type, size }), issue);
  }
});
