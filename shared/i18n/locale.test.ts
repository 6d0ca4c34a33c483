/*
 * Checks that tags match by their beginning in either case, that unsupported ones are skipped, and
 * that a list without a supported tag gives the default.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { resolveSystemLocale } from "./locale.ts";

test("the first supported language of the system wins", () => {
  const cases: [systemLanguages: string[], locale: string][] = [
    [["fr-FR", "en-GB", "zh-CN"], "en"],
    [["ZH_hk", "en"], "zh-CN"],
    [["EN_us"], "en"],
    [["fr-FR"], "zh-CN"],
  ];
  for (const [systemLanguages, locale] of cases) {
    assert.equal(resolveSystemLocale(systemLanguages), locale, systemLanguages.join());
  }
});
