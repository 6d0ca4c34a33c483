/*
 * Feeds raw values to the three parsers of schedules: triggers, presets and whole inputs. Accepted
 * values are compared with their normalised form. Refused ones go through `refuses`, which checks
 * the catalog key, the English message and the values for the translation together. The tables of
 * cases start from a valid value and mostly break one rule each, so the message shows which check
 * spoke and for which place.
 */
import assert from "node:assert/strict";
import { test } from "node:test";
import {
  parseWorkflowScheduleInput,
  parseWorkflowSchedulePresets,
  parseWorkflowScheduleTrigger,
} from "./index.ts";
import type { WorkflowScheduleLocalizedError } from "./errors.ts";

/**
 * Takes `unknown`, so that cases can also be built from values that are no times.
 */
const window = (start: unknown, end: unknown) => ({ start, end });
/**
 * Everything but the times is valid here, so a refusal can only come from the windows.
 */
const windows = (...times: [string, string][]) => ({
  kind: "window-interval",
  weekdays: [1],
  windows: times.map(([start, end]) => window(start, end)),
  intervalMinutes: 60,
});
const cron = (expression: unknown) => ({ kind: "cron", expression });

/**
 * Valid as it stands. Cases spread it and replace single fields, and a preset that is accepted
 * must come back equal to it.
 */
const PRESET = {
  id: "daily",
  title: "Daily",
  entrypointId: "main",
  timezone: "Asia/Shanghai",
  trigger: cron("0 9 * * *"),
  paramValues: {},
};
const INPUT = {
  name: "Daily",
  enabled: true,
  resolvedTarget: "dev",
  entrypointId: "main",
  timezone: "UTC",
  trigger: cron("0 9 * * *"),
  paramValues: {},
};

/** Expects the catalog key and, as proof of the path, the English message. */
function refuses(check: () => unknown, key: string, message: string) {
  // A plain `Error` would fail here too: the name and the descriptor are what a reader in another
  // language depends on.
  assert.throws(check, (error: WorkflowScheduleLocalizedError) => {
    assert.equal(error.name, "WorkflowScheduleLocalizedError");
    assert.equal(error.orvantaI18n.namespace, "common");
    assert.equal(error.orvantaI18n.key, `schedule.validation.${key}`);
    assert.equal(error.message, message);
    // Every value that the translated text needs stands in the English one too.
    for (const value of Object.values(error.orvantaI18n.values ?? {})) {
      assert.ok(error.message.includes(String(value)));
    }
    // `assert.throws` takes any answer other than true for a failed check.
    return true;
  });
}

test("triggers are normalised", () => {
  // Only the outer spaces go; the two between the fields stay, as the expression is kept the way
  // it was written.
  assert.deepEqual(parseWorkflowScheduleTrigger({ kind: " cron ", expression: " 0  9 * * 1-5 " }), {
    kind: "cron",
    expression: "0  9 * * 1-5",
  });
  // Weekdays come back sorted and without the second 5, and windows sorted by their start. A
  // window may start and end at the same minute, and 12:01 is free because the one before it ends
  // at 12:00.
  assert.deepEqual(
    parseWorkflowScheduleTrigger({
      ...windows(["13:00", "14:00"], ["09:00", "12:00"], ["12:01", "12:01"]),
      weekdays: [5, 1, 5, 3],
    }),
    {
      kind: "window-interval",
      weekdays: [1, 3, 5],
      windows: [window("09:00", "12:00"), window("12:01", "12:01"), window("13:00", "14:00")],
      intervalMinutes: 60,
    },
  );
});

test("a bad trigger is refused with the place and the rule", () => {
  const day = windows(["09:00", "12:00"]);
  // Some cases depend on the order of checks: 13 nulls are refused for their count before any is
  // read as a window. A field of the other kind is refused even when it is null. April and June
  // have 30 days, so day 31 in those months never comes. Windows that share only the minute 12:00
  // already overlap.
  const cases: [unknown, string, string][] = [
    [null, "fieldObject", "trigger must be an object."],
    [{ kind: 1 }, "fieldNonEmptyString", "trigger.kind must be a non-empty string."],
    [{ kind: "CRON" }, "invalidTriggerKind", 'trigger.kind must be "window-interval" or "cron".'],
    [
      { ...cron("0 9 * * *"), weekdays: null },
      "unsupportedFields",
      "trigger contains unsupported fields.",
    ],
    [
      cron("0 0 9 * * *"),
      "cronFiveFields",
      "Schedule Cron expression must contain exactly five fields.",
    ],
    [
      cron("61 * * * *"),
      "cronInvalid",
      "Schedule Cron expression is invalid: Invalid value for minute: 61",
    ],
    [
      cron("0 0 31 4,6 *"),
      "cronInvalid",
      "Schedule Cron expression is invalid: no date ever matches it.",
    ],
    [{ ...day, weekdays: [] }, "weekdaysNonEmpty", "trigger.weekdays must be a non-empty array."],
    [
      { ...day, weekdays: [1, "2"] },
      "weekdayRange",
      "trigger.weekdays[1] must be an integer from 1 to 7.",
    ],
    [
      { ...day, windows: Array(13).fill(null) },
      "windowsCount",
      "trigger.windows must contain 1 to 12 items.",
    ],
    [
      windows(["09:00", "12:00"], ["9:00", "12:00"]),
      "timeFormat",
      "trigger.windows[1].start must use HH:mm.",
    ],
    [
      windows(["18:00", "09:00"]),
      "windowEndBeforeStart",
      "trigger.windows[0].end must not be earlier than start.",
    ],
    [
      windows(["12:00", "13:00"], ["09:00", "12:00"]),
      "windowsOverlap",
      "trigger.windows must not overlap.",
    ],
    [
      { ...day, intervalMinutes: 1441 },
      "intervalRange",
      "trigger.intervalMinutes must be an integer from 1 to 1440.",
    ],
  ];
  for (const [value, key, message] of cases) {
    refuses(() => parseWorkflowScheduleTrigger(value), key, message);
  }
});

test("presets are read in order and refused as a whole", () => {
  // A project without presets is fine whatever its type, while the empty list below is refused for
  // a type that can't declare any.
  assert.deepEqual(parseWorkflowSchedulePresets(undefined, "kanban"), []);
  assert.deepEqual(
    parseWorkflowSchedulePresets([{ ...PRESET, title: " Daily ", timezone: " UTC" }], "workflow"),
    [{ ...PRESET, timezone: "UTC" }],
  );

  const root = "orvanta.schedulePresets";
  refuses(
    () => parseWorkflowSchedulePresets([], "conversation"),
    "onlyWorkflowPresets",
    `Only Workflow projects can declare ${root}.`,
  );
  // The count is checked before the ids, or 21 equal presets would be refused as duplicates. Ids
  // are compared after trimming, so " daily " repeats "daily". A description may be absent but not
  // empty, and `paramValues` may not be absent.
  const cases: [unknown, string, string][] = [
    [Array(21).fill(PRESET), "presetsArrayMax", `${root} must be an array with at most 20 items.`],
    [[{ ...PRESET, id: "Daily" }], "invalidPresetId", `${root}[0].id is invalid.`],
    [
      [PRESET, { ...PRESET, id: " daily " }],
      "duplicatePresetId",
      `${root} contains duplicate id "daily".`,
    ],
    [
      [{ ...PRESET, description: "" }],
      "fieldNonEmptyString",
      `${root}[0].description must be a non-empty string.`,
    ],
    [
      [{ ...PRESET, title: "x".repeat(101) }],
      "fieldMaxLength",
      `${root}[0].title must not exceed 100 characters.`,
    ],
    [
      [{ ...PRESET, timezone: "Mars/Base" }],
      "timezoneInvalid",
      'Schedule timezone "Mars/Base" is invalid.',
    ],
    [
      [{ ...PRESET, paramValues: undefined }],
      "fieldObject",
      `${root}[0].paramValues must be an object.`,
    ],
  ];
  // The index in the message proves that the faulty preset itself was named.
  for (const [value, key, message] of cases) {
    refuses(() => parseWorkflowSchedulePresets(value, "workflow"), key, message);
  }
});

test("a schedule input is checked field by field", () => {
  assert.deepEqual(parseWorkflowScheduleInput({ ...INPUT, name: " Daily " }), INPUT);

  // The walk goes from the outer object to `self` and from there to `cyclic`, which is the outer
  // object again. It must stop at that place with a refusal instead of recursing without end.
  const cyclic: Record<string, unknown> = {};
  cyclic.self = { cyclic };
  // The first case breaks two rules, and the unknown `id` must be told before the empty name.
  // `JSON.stringify` would not fail for Infinity or a Date but turn them into null and a text, so
  // they need a check of their own.
  const cases: [Record<string, unknown>, string, string][] = [
    [{ id: 1, name: "" }, "unsupportedFields", "schedule contains unsupported fields."],
    [{ enabled: "true" }, "fieldBoolean", "schedule.enabled must be a boolean."],
    [{ entrypointId: "Main" }, "entrypointInvalid", "schedule.entrypointId is invalid."],
    [
      { paramValues: { files: [1, 2, Infinity] } },
      "jsonSerializable",
      "schedule.paramValues.files[2] must be JSON-serializable.",
    ],
    [
      { paramValues: { at: new Date() } },
      "jsonSerializable",
      "schedule.paramValues.at must be JSON-serializable.",
    ],
    [
      { paramValues: cyclic },
      "jsonSerializable",
      "schedule.paramValues.self.cyclic must be JSON-serializable.",
    ],
  ];
  for (const [change, key, message] of cases) {
    refuses(() => parseWorkflowScheduleInput({ ...INPUT, ...change }), key, message);
  }

  // The same object in two places is no cycle: JSON simply writes it twice.
  const shared = { a: 1 };
  const twice = { ...INPUT, paramValues: { one: shared, two: [shared] } };
  assert.deepEqual(parseWorkflowScheduleInput(twice), twice);
});
