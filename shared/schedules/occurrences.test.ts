/*
 * Checks the search for next runs, the preview and the missed-fire test through the module's
 * public exports. Most of the detail sits in one table of cases that compares runs as a zone's
 * clock shows them, on ordinary days and on days when clocks change. The remaining tests compare
 * exact instants, boundaries and error messages. The start times are fixed, but the results rest
 * on the time zone data of the runtime.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  getNextWorkflowScheduleOccurrence,
  isWorkflowScheduleFireMissed,
  listNextWorkflowScheduleOccurrences,
  previewWorkflowSchedule,
} from "./index.ts";

const EVERY_DAY = [1, 2, 3, 4, 5, 6, 7];

/**
 * Builds a trigger with a single window in its raw form; the search parses it like stored input.
 */
function windowTrigger(start: string, end: string, intervalMinutes: number, weekdays = EVERY_DAY) {
  return { kind: "window-interval", weekdays, windows: [{ start, end }], intervalMinutes };
}

const cron = (expression: string) => ({ kind: "cron", expression });

/** The next runs as the zone's clock shows them: "Sun 01:30". */
function nextClockTimes(trigger: unknown, timezone: string, after: string, count: number) {
  // With "h23" midnight reads "00:00". The zone given here has to be the schedule's own, or the
  // texts would show another clock.
  const format = new Intl.DateTimeFormat("en-US", {
    timeZone: timezone,
    weekday: "short",
    hour: "2-digit",
    minute: "2-digit",
    hourCycle: "h23",
  });
  return listNextWorkflowScheduleOccurrences({ trigger, timezone, after, count })
    .map((run) => format.format(run))
    .join(", ");
}

// A row holds a title, the trigger, the zone, the start and the expected clock times. The starts
// carry an offset, which tells the two passes of a repeated hour apart: 01:10-05:00 in New York on
// 2026-11-01 is the second 01:10.
test("runs follow the clock of the schedule's zone, also where it jumps", () => {
  const newYork = "America/New_York";
  // In the first row the window gives the minutes 540, 600 and 630, so 10:30 runs though it is off
  // the hourly grid. In the second the minutes are 0, 720 and 1439: Monday drops 1439 because
  // Tuesday runs at midnight, while Tuesday keeps it because Wednesday has no run. In the third
  // 1439 is a multiple of the interval and stays.
  const cases: [string, unknown, string, string, string][] = [
    [
      "the window's end counts, even off the grid",
      windowTrigger("09:00", "10:30", 60),
      "Asia/Tokyo",
      "2026-01-05T09:15+09:00",
      "Mon 10:00, Mon 10:30, Tue 09:00",
    ],
    [
      "until 23:59 is until midnight, where that has a run",
      windowTrigger("00:00", "23:59", 720, [1, 2]),
      "Asia/Tokyo",
      "2026-01-05T11:00+09:00",
      "Mon 12:00, Tue 00:00, Tue 12:00, Tue 23:59, Mon 00:00",
    ],
    [
      "a last minute on the interval counts",
      windowTrigger("00:00", "23:59", 1439),
      "UTC",
      "2026-01-05T00:00Z",
      "Mon 23:59, Tue 00:00",
    ],
    [
      "weekdays are those of the zone",
      windowTrigger("00:30", "00:30", 60, [6]),
      "Asia/Tokyo",
      "2026-01-09T23:30+09:00",
      "Sat 00:30, Sat 00:30",
    ],
    [
      "skipped minutes of a window are dropped",
      windowTrigger("01:00", "03:00", 30),
      newYork,
      "2026-03-08T00:00-05:00",
      "Sun 01:00, Sun 01:30, Sun 03:00, Mon 01:00",
    ],
    [
      "repeated minutes of a window come once",
      windowTrigger("00:00", "03:00", 60),
      newYork,
      "2026-10-31T23:59-04:00",
      "Sun 00:00, Sun 01:00, Sun 02:00, Sun 03:00, Mon 00:00",
    ],
    [
      "in the second pass of a repeated hour a window goes on after it",
      windowTrigger("00:00", "03:00", 30),
      newYork,
      "2026-11-01T01:10-05:00",
      "Sun 02:00, Sun 02:30",
    ],
    [
      "a day that the calendar skips",
      windowTrigger("09:00", "09:00", 60),
      "Pacific/Apia",
      "2011-12-28T23:00-10:00",
      "Thu 09:00, Sat 09:00",
    ],
    [
      "a skipped fixed time of a cron runs when the clock goes on",
      cron("30 2,14 * * *"),
      newYork,
      "2026-03-08T00:00-05:00",
      "Sun 03:00, Sun 14:30, Mon 02:30",
    ],
    [
      "a repeated fixed time of a cron runs once",
      cron("30 1,13 * * *"),
      newYork,
      "2026-11-01T00:00-04:00",
      "Sun 01:30, Sun 13:30, Mon 01:30",
    ],
    [
      "steps of a cron go on through the repeated hour",
      cron("*/30 * * * *"),
      newYork,
      "2026-11-01T00:45-04:00",
      "Sun 01:00, Sun 01:30, Sun 01:00, Sun 01:30, Sun 02:00",
    ],
    [
      "a day of the month or a weekday is enough",
      cron("0 0 13 * 5"),
      "UTC",
      "2026-04-04T00:00Z",
      "Fri 00:00, Mon 00:00, Fri 00:00",
    ],
  ];
  for (const [title, trigger, timezone, after, expected] of cases) {
    // Asks for as many runs as the row lists, so a row can be made longer without a separate
    // count.
    const count = expected.split(", ").length;
    assert.equal(nextClockTimes(trigger, timezone, after, count), expected, title);
  }
});

test("a run is strictly after the given time", () => {
  // Both triggers run at 9, 10, 11 and 12 o'clock, so the same assertions hold for either kind.
  for (const trigger of [windowTrigger("09:00", "12:00", 60), cron("0 9-12 * * *")]) {
    const next = (after: string) =>
      getNextWorkflowScheduleOccurrence({ trigger, timezone: "UTC", after }).toISOString();
    assert.equal(next("2026-01-05T08:59:59.999Z"), "2026-01-05T09:00:00.000Z");
    // A start that falls exactly on a run yields the following one. A caller can therefore pass
    // the last run as `after` without getting it again.
    assert.equal(next("2026-01-05T09:00:00.000Z"), "2026-01-05T10:00:00.000Z");
    assert.equal(next("2026-01-05T09:00:00.001Z"), "2026-01-05T10:00:00.000Z");
  }
});

test("the preview holds five runs in UTC", () => {
  // 09:00 in Shanghai is 01:00 in UTC. The start is Thursday 20:00 there, so the first run is on
  // Friday the 2nd, and the weekend of the 3rd and 4th is left out.
  const schedule = { trigger: cron("0 9 * * 1-5"), timezone: "Asia/Shanghai" };
  assert.deepEqual(previewWorkflowSchedule(schedule, "2026-01-01T12:00:00Z").nextRuns, [
    "2026-01-02T01:00:00.000Z",
    "2026-01-05T01:00:00.000Z",
    "2026-01-06T01:00:00.000Z",
    "2026-01-07T01:00:00.000Z",
    "2026-01-08T01:00:00.000Z",
  ]);
});

test("the search checks zone, start, count and trigger in this order", () => {
  // All four options are wrong at once, so the message tells which check comes first.
  const bad = { trigger: null, timezone: " ", after: "soon", count: 0 };
  // A step repairs the option that the step before complained about, and names the next complaint.
  // The repairs also use edge values: 0 is a valid start, the epoch, and 100 is the highest count
  // allowed.
  const steps: [object, string][] = [
    [{}, "Schedule timezone must be a non-empty IANA timezone."],
    [{ timezone: "UTC" }, "Schedule occurrence start time is invalid."],
    [{ after: 0 }, "Schedule occurrence count must be an integer from 1 to 100."],
    [{ count: 100 }, "trigger must be an object."],
  ];
  let options = bad;
  for (const [fix, message] of steps) {
    // The repairs add up; starting from `bad` again would bring the first error back.
    options = { ...options, ...fix };
    assert.throws(() => listNextWorkflowScheduleOccurrences(options), { message });
  }
});

test("a fire is missed from the threshold on", () => {
  // The fire is due at 60,000 ms after the epoch. With the default threshold of 60,000 ms it
  // counts as missed from 120,000 on.
  const missed = (now: number | string, missedAfterMs = 60_000) =>
    isWorkflowScheduleFireMissed({ scheduledFor: "1970-01-01T00:01:00Z", now, missedAfterMs });
  assert.equal(missed(119_999), false);
  assert.equal(missed(120_000), true);
  // A fire that is still to come has a negative lateness, here -60,000, which stays below even a
  // threshold of 0.
  assert.equal(missed(0, 0), false);
  // With a threshold of 0 a fire is missed at the very moment it is due, because lateness 0
  // already reaches it.
  assert.equal(missed(60_000, 0), true);
  assert.throws(() => missed("later"), {
    message: "Schedule missed-fire timestamps are invalid.",
  });
  // NaN has to be refused by name, since a comparison with it would be false and no fire would
  // ever count as missed.
  for (const threshold of [-1, NaN, Infinity]) {
    assert.throws(() => missed(0, threshold), {
      message: "Schedule missed-fire threshold must be a non-negative number.",
    });
  }
});
