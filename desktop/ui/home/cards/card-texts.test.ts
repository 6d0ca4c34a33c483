/*
 * Checks the wording on the cards of the home page: the time of the last edit, where a project is
 * kept, and why its sources can't be fetched. The projects are bare objects with just the fields
 * the functions read.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import { initI18n } from "@orvanta/shared/i18n";
import {
  formatEditedTime,
  formatServerLocalizationActionLabel,
  getProjectSourceLabel,
} from "./card-texts.ts";

// The expected texts are English, so the language is set before any test runs.
initI18n({ preference: "en" });

test("the nearer an edit is, the less of its time is told", () => {
  // Months count from zero: this is 4 March 2026, 09:06. The same day gives the time alone, the
  // day before adds month and day, and 31 December 2025 the year as well.
  const now = new Date(2026, 2, 4, 9, 6);
  // Built from local time and read back as local time, so the results don't depend on the
  // machine's time zone.
  const format = (...time: [number, number, number, number, number]) =>
    formatEditedTime(new Date(...time).toISOString(), now);
  assert.equal(format(2026, 2, 4, 9, 5), "Edited 09:05");
  assert.equal(format(2026, 2, 3, 14, 30), "Edited 03-03 14:30");
  assert.equal(format(2025, 11, 31, 23, 59), "Edited 2025-12-31 23:59");
  assert.equal(formatEditedTime("soon", now), "Unknown edit time");
});

test("a card says where else its project is, and its menu what keeps it there", () => {
  const read = (project: object) => getProjectSourceLabel(project as never);
  const user = { origin: "user" };
  assert.equal(read({ local: user }), undefined);
  assert.equal(read({ local: { ...user, serverBinding: {} } }), "Linked online");
  assert.equal(
    read({ local: { origin: "builtin" }, server: {} }),
    "Built-in project · linked online",
  );
  // Only a draft without a published version is called one; with "1.0.0" published, the same
  // project is an online project.
  assert.equal(read({ server: {}, hasDraft: true, latest: null }), "Online draft");
  assert.equal(read({ server: {}, hasDraft: true, latest: "1.0.0" }), "Online project");

  const label = (sourceDownload?: object) =>
    formatServerLocalizationActionLabel({ server: { sourceDownload } } as never, "download");
  // Without any download details the permission isn't given, and that is checked before
  // availability.
  assert.equal(label(), "Download to local (no permission)");
  // Allowed but not available: now the source mode decides which reason is told.
  const bundled = { allowed: true, available: false, sourceMode: "bundled" };
  assert.equal(label(bundled), "Download to local (source not retained)");
  assert.equal(
    label({ ...bundled, sourceMode: "source" }),
    "Download to local (no published source yet)",
  );
  assert.equal(label({ ...bundled, available: true }), "Download to local");
});
