/*
 * Pins down how dates are written and which of an item's descriptors win.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { formatDateTime, readOrvantaI18nTextDescriptors } from "./index.ts";

test("dates read the same in every language", () => {
  // Shanghai is at UTC+8, so its hour must read 00 here, not 24.
  const midnight = new Date("2025-03-09T16:00:05Z");
  assert.equal(formatDateTime(midnight, { timeZone: "Asia/Shanghai" }), "2025-03-10 00:00:05");
  assert.throws(() => formatDateTime("no date"), new RangeError("Invalid time value"));
});

test("an output item's own descriptors hide those of its metadata", () => {
  const title = { namespace: "common", key: "copy" };
  const metadata = { orvantaI18n: { title, content: { namespace: "common" } } };
  // Strict comparison tells an undefined content from an absent one.
  assert.deepEqual(readOrvantaI18nTextDescriptors({ metadata }), { title, content: undefined });
  assert.equal(readOrvantaI18nTextDescriptors({ metadata, orvantaI18n: {} }), undefined);
});
