/*
 * Turns an untyped trigger into one of two checked forms, a cron expression or windows of the day
 * with an interval. The kind is read first, because it decides which other fields are allowed.
 * Weekdays and windows come back sorted, and the search for next runs relies on that order. Errors
 * carry the path of the field at fault, which callers begin with their own prefix.
 */
import { validateFiveFieldCron } from "./cron.ts";
import { scheduleError } from "./errors.ts";
import {
  assertOnlyFields,
  readInteger,
  readRecord,
  readScheduleTime,
  readString,
  timeToMinutes,
} from "./fields.ts";

export const WORKFLOW_SCHEDULE_MAX_WINDOWS = 12;
/**
 * A whole day. No window is that long, the widest being 1439 minutes, so this interval leaves just
 * the window's start and end as runs.
 */
export const WORKFLOW_SCHEDULE_MAX_INTERVAL_MINUTES = 1440;

/** When a schedule fires, on the clock of the zone that the schedule names. */
export type WorkflowScheduleTrigger =
  | {
      kind: "cron";
      /** Five fields: minute, hour, day of month, month, weekday. */
      expression: string;
    }
  | WorkflowScheduleWindowTrigger;

export interface WorkflowScheduleWindowTrigger {
  kind: "window-interval";
  /** 1 is Monday, 7 is Sunday; ascending. */
  weekdays: number[];
  /** Ascending, with at least a minute between them. */
  windows: WorkflowScheduleWindow[];
  /**
   * Counted anew from the start of each window, not from midnight: 60 in a window from 09:15 gives
   * 09:15, 10:15 and so on.
   */
  intervalMinutes: number;
}

/** Times of one day as "HH:mm"; both ends belong to the window. */
export interface WorkflowScheduleWindow {
  start: string;
  end: string;
}

/**
 * `timezone` matters for the cron check alone; window times are checked without it. It is passed
 * on as given, so callers validate it beforehand.
 */
export function parseWorkflowScheduleTrigger(
  value: unknown,
  field = "trigger",
  timezone?: string,
): WorkflowScheduleTrigger {
  const record = readRecord(value, field);
  const kind = readString(record.kind, `${field}.kind`);

  if (kind === "cron") {
    assertOnlyFields(record, field, ["kind", "expression"]);
    const expression = readString(record.expression, `${field}.expression`);
    validateFiveFieldCron(expression, timezone);
    return { kind, expression };
  }
  if (kind !== "window-interval") {
    throw scheduleError(
      "invalidTriggerKind",
      `${field}.kind must be "window-interval" or "cron".`,
      { field: `${field}.kind` },
    );
  }
  assertOnlyFields(record, field, ["kind", "weekdays", "windows", "intervalMinutes"]);
  return {
    kind,
    weekdays: readWeekdays(record.weekdays, `${field}.weekdays`),
    windows: readWindows(record.windows, `${field}.windows`),
    intervalMinutes: readInterval(record.intervalMinutes, `${field}.intervalMinutes`),
  };
}

function readWeekdays(value: unknown, field: string): number[] {
  if (!Array.isArray(value) || value.length === 0) {
    throw scheduleError("weekdaysNonEmpty", `${field} must be a non-empty array.`, { field });
  }
  // Holes in a sparse array are visited as undefined instead of being skipped, and the index ends
  // up in the error's path.
  const weekdays = Array.from(value, (element, index) => {
    const weekday = readInteger(element, 1, 7);
    if (weekday === undefined) {
      const path = `${field}[${index}]`;
      throw scheduleError("weekdayRange", `${path} must be an integer from 1 to 7.`, {
        field: path,
      });
    }
    return weekday;
  });
  // Duplicates are dropped, not refused: [5, 1, 5] becomes [1, 5].
  return [...new Set(weekdays)].sort((a, b) => a - b);
}

function readWindows(value: unknown, field: string): WorkflowScheduleWindow[] {
  const max = WORKFLOW_SCHEDULE_MAX_WINDOWS;
  if (!Array.isArray(value) || value.length < 1 || value.length > max) {
    throw scheduleError("windowsCount", `${field} must contain 1 to ${max} items.`, {
      field,
      max,
    });
  }
  // "HH:mm" texts sort and compare as the times do.
  const windows = Array.from(value, (element, index) =>
    readWindow(element, `${field}[${index}]`),
  ).sort((a, b) => (a.start < b.start ? -1 : 1));

  // After sorting, comparing neighbours is enough, since no window ends before it starts. Windows
  // that touch count as overlapping, because both ends are runs: 09:00 to 10:00 and 10:00 to 11:00
  // would give 10:00 twice, while a second start at 10:01 is fine.
  if (windows.some((window, index) => index > 0 && window.start <= windows[index - 1]!.end)) {
    throw scheduleError("windowsOverlap", `${field} must not overlap.`, { field });
  }
  return windows;
}

function readWindow(value: unknown, field: string): WorkflowScheduleWindow {
  const record = readRecord(value, field);
  assertOnlyFields(record, field, ["start", "end"]);
  const start = readScheduleTime(record.start, `${field}.start`);
  const end = readScheduleTime(record.end, `${field}.end`);
  // Equal times are allowed and give a single run. A window cannot pass midnight: 22:00 to 02:00
  // is refused and has to be given as two windows, 00:00 to 02:00 and 22:00 to 23:59.
  if (timeToMinutes(end) < timeToMinutes(start)) {
    throw scheduleError("windowEndBeforeStart", `${field}.end must not be earlier than start.`, {
      field: `${field}.end`,
    });
  }
  return { start, end };
}

function readInterval(value: unknown, field: string): number {
  const max = WORKFLOW_SCHEDULE_MAX_INTERVAL_MINUTES;
  // The lower bound of 1 matters to the search, which steps through a window by this number and
  // would never reach the end with 0.
  const interval = readInteger(value, 1, max);
  if (interval === undefined) {
    throw scheduleError("intervalRange", `${field} must be an integer from 1 to ${max}.`, {
      field,
      max,
    });
  }
  return interval;
}
