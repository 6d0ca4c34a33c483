/*
 * Pins formatBytes at its edges: missing and negative sizes, the last whole byte count, the
 * decimal, and staying in GB beyond 1024.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { formatBytes } from "./format-bytes.ts";

test("bytes are told in the largest unit that fits", () => {
  const texts: [number | undefined, string][] = [
    [undefined, "0 B"],
    [-1, "0 B"],
    [1023, "1023 B"],
    [1536, "1.5 KB"],
    [10 * 1024, "10 KB"],
    [1024 ** 4, "1024 GB"],
  ];
  for (const [value, text] of texts) assert.equal(formatBytes(value), text);
});
