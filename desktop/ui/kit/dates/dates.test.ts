/*
 * Checks the texts of times and the calendar's dates against fixed results. The zone is named
 * where a text depends on it, and the last test sets the clock and the zone of the whole process,
 * then puts both back.
 */
import assert from "node:assert/strict";
import { mock, test } from "node:test";
import {
  createCalendarMonth,
  createTodayCalendarDate,
  formatCalendarDate,
  listCalendarYears,
} from "./calendar-dates.ts";
import {
  formatDesktopDate,
  formatDesktopDateTime,
  formatDesktopMonthDayTime,
  formatDesktopTime,
} from "./index.ts";

test("times are written with leading zeros, and midnight is hour 00", () => {
  // Berlin is two hours ahead of UTC in May, so this is four minutes past midnight on the next
  // day: the date has to move along with the hour.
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
  // Zero is a time that exists, so the null comes from the zone alone.
  assert.equal(formatDesktopDate(0, { timeZone: "Moon/Base" }), null);
});

test("months go on across the years that can be written, and years of two digits are what they say", () => {
  // Months count from 0 and may run over: 12 leads to the next January, -1 to the December before.
  // At both ends of the years the result stays within the first or the last month.
  const cases = [
    [2026, 12, "2027-01-01"],
    [2026, -1, "2025-12-01"],
    [50, 2, "0050-03-01"],
    [1, -1, "0001-01-01"],
    [9999, 12, "9999-12-01"],
  ] as const;
  for (const [year, month, text] of cases) {
    assert.equal(formatCalendarDate(createCalendarMonth(year, month)), text);
  }
  // The first and last year of each list. Near an end the 201 years are shifted, not cut: 50 gives
  // 1 to 201.
  const ends = [2026, 50, 9950].map((year) => [0, -1].map((at) => listCalendarYears(year).at(at)));
  assert.deepEqual(ends, [
    [1926, 2126],
    [1, 201],
    [9799, 9999],
  ]);
});

test("today is the user's own day", (t) => {
  t.after(() => mock.timers.reset());
  mock.timers.enable({ apis: ["Date"], now: Date.parse("2026-12-31T12:30:00Z") });
  const { TZ } = process.env;
  // An absent variable has to be deleted, because assigning undefined would store it as text.
  t.after(() => (TZ === undefined ? delete process.env["TZ"] : (process.env["TZ"] = TZ)));
  // At 12:30 UTC it is 01:30 on the next day in Auckland, and 02:30 on the same day in Honolulu.
  for (const [zone, day] of [
    ["Pacific/Auckland", "2027-01-01"],
    ["Pacific/Honolulu", "2026-12-31"],
  ] as const) {
    process.env["TZ"] = zone;
    assert.equal(formatCalendarDate(createTodayCalendarDate()), day);
  }
});
