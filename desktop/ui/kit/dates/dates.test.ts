import assert from "node:assert/strict";
import { test } from "node:test";
import {
  formatDesktopDate,
  formatDesktopDateTime,
  formatDesktopMonthDayTime,
  formatDesktopTime,
} from "./index.ts";

test("times are written with leading zeros, and midnight is hour 00", () => {
  const midnight = "2026-05-01T22:04:09Z";
  const timeZone = "Europe/Berlin";
  assert.equal(formatDesktopDateTime(midnight, { timeZone }), "2026-05-02 00:04:09");
  assert.equal(
    formatDesktopDateTime(midnight, { timeZone, precision: "minute" }),
    "2026-05-02 00:04",
  );
  assert.equal(formatDesktopMonthDayTime(midnight, { timeZone }), "05-02 00:04");
  assert.equal(formatDesktopDate(Date.parse(midnight), { timeZone }), "2026-05-02");
  assert.equal(
    formatDesktopTime(new Date(midnight), { timeZone, precision: "second" }),
    "00:04:09",
  );
});

test("a time or a zone that does not exist has no text", () => {
  assert.equal(formatDesktopDateTime("yesterday"), null);
  assert.equal(formatDesktopTime(Number.NaN), null);
  assert.equal(formatDesktopDate(0, { timeZone: "Moon/Base" }), null);
});
