/*
 * Checks the pure helpers of the catalog at their edges: quotas, the order of configurations,
 * amounts of money and the address of the settings page.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import { buildSystemAiSettingsUrl, formatUsd, measureQuota, moveProviderGroup } from "./catalog.ts";

test("a quota is used up at its limit, and one of 0 by the first cent", () => {
  // 3.4 of 12 is 28.33 per cent and is rounded to 28; 41 of 40 would be 102.5 and is capped at
  // 100.
  const cases: [limit: number, usage: number, percent: number][] = [
    [12, 3.4, 28],
    [40, 41, 100],
    [0, 0, 0],
    [0, 0.01, 100],
  ];
  for (const [limit, usage, percent] of cases) assert.equal(measureQuota(limit, usage), percent);
});

test("a configuration changes places with its neighbour, if it has one", () => {
  const order = ["a", "b", "c"];
  assert.deepEqual(moveProviderGroup(order, "b", -1), ["b", "a", "c"]);
  assert.deepEqual(moveProviderGroup(order, "b", 1), ["a", "c", "b"]);
  // Compares identity, not content: where nothing moves, the same array must come back and not a
  // copy.
  assert.equal(moveProviderGroup(order, "a", -1), order);
  assert.equal(moveProviderGroup(order, "c", 1), order);
  // An unknown id has the index -1, and one below that is 0, where "a" stands. Only the check of
  // the index itself keeps "a" from being overwritten.
  assert.equal(moveProviderGroup(order, "d", 1), order);
});

test("money is written as the reader writes it", () => {
  initI18n({ preference: "en" });
  assert.equal(formatUsd(1204.5), "$1,204.50");
  initI18n({ preference: "zh-CN" });
  assert.equal(formatUsd(12), "US$12.00");
});

test("the server's own settings lie at its root", () => {
  const settings = "https://orvanta.example:8443/settings/ai";
  // The port stays, while the spaces, path, query and fragment go.
  assert.equal(buildSystemAiSettingsUrl(" https://orvanta.example:8443/api?a=1#b"), settings);
  assert.equal(buildSystemAiSettingsUrl("ftp://orvanta.example"), undefined);
  assert.equal(buildSystemAiSettingsUrl("orvanta"), undefined);
});
