import { nextCronOccurrences } from "./cron.ts";
import { scheduleError } from "./errors.ts";
import { readInteger, timeToMinutes } from "./fields.ts";
import {
  clockAt,
  DAY,
  instantOfClock,
  MINUTE,
  validateWorkflowScheduleTimezone,
} from "./time-zones.ts";
import {
  parseWorkflowScheduleTrigger,
  type WorkflowScheduleWindow,
  type WorkflowScheduleWindowTrigger,
} from "./triggers.ts";

const MAX_OCCURRENCES = 100;
const PREVIEWED_RUNS = 5;
/** Ten years and some: every trigger has a matching day long before. */
const SEARCHED_DAYS = 3700;

/** A `Date`, milliseconds since the epoch or an ISO-8601 text. */
type ScheduleInstant = Date | number | string;

interface WorkflowScheduleOccurrenceOptions {
  /** A trigger as it was stored or typed; it is checked here. */
  trigger: unknown;
  timezone: string;
  after: ScheduleInstant;
  /** 1 to 100; 1 when absent. */
  count?: number;
}

/** The next runs of a schedule, as ISO-8601 texts in UTC. */
export interface WorkflowSchedulePreview {
  nextRuns: string[];
}

/** The next `count` times strictly after `after`, ascending. */
export function listNextWorkflowScheduleOccurrences(
  options: WorkflowScheduleOccurrenceOptions,
): Date[] {
  const timezone = validateWorkflowScheduleTimezone(options.timezone);
  const after = new Date(options.after);
  if (Number.isNaN(after.getTime())) {
    throw scheduleError("occurrenceStartInvalid", "Schedule occurrence start time is invalid.");
  }
  const count = readInteger(options.count ?? 1, 1, MAX_OCCURRENCES);
  if (count === undefined) {
    throw scheduleError(
      "occurrenceCountInvalid",
      `Schedule occurrence count must be an integer from 1 to ${MAX_OCCURRENCES}.`,
    );
  }
  const trigger = parseWorkflowScheduleTrigger(options.trigger, "trigger", timezone);
  const occurrences =
    trigger.kind === "cron"
      ? nextCronOccurrences(trigger.expression, timezone, after, count)
      : listNextWindowOccurrences(trigger, timezone, after, count);
  if (occurrences.length < count) {
    throw scheduleError(
      "occurrenceCalculationFailed",
      "Unable to calculate the requested schedule occurrences.",
    );
  }
  return occurrences;
}

export function getNextWorkflowScheduleOccurrence(
  options: Omit<WorkflowScheduleOccurrenceOptions, "count">,
): Date {
  return listNextWorkflowScheduleOccurrences({ ...options, count: 1 })[0]!;
}

export function previewWorkflowSchedule(
  schedule: { trigger: unknown; timezone: string },
  after: ScheduleInstant = new Date(),
): WorkflowSchedulePreview {
  const { trigger, timezone } = schedule;
  const runs = listNextWorkflowScheduleOccurrences({
    trigger,
    timezone,
    after,
    count: PREVIEWED_RUNS,
  });
  return { nextRuns: runs.map((run) => run.toISOString()) };
}

/** Walks the days of the zone's calendar. Times that the clock skips are left out, repeated ones come once. */
function listNextWindowOccurrences(
  trigger: WorkflowScheduleWindowTrigger,
  timezone: string,
  after: Date,
  count: number,
): Date[] {
  const { weekdays, windows, intervalMinutes } = trigger;
  const minutes = windows.flatMap((window) => minutesOfWindow(window, intervalMinutes));
  const runsOn = (day: number) => weekdays.includes(new Date(day).getUTCDay() || 7);
  const runsAtMidnight = (day: number) =>
    minutes[0] === 0 && runsOn(day) && instantOfClock(day, timezone) !== undefined;
  const hasLateEnd = endsLateOffInterval(windows.at(-1)!, intervalMinutes);
  const clock = clockAt(after.getTime(), timezone);
  const today = Math.floor(clock / DAY) * DAY;

  const occurrences: Date[] = [];
  for (let day = today; day <= today + SEARCHED_DAYS * DAY; day += DAY) {
    if (!runsOn(day)) continue;
    // "Until 23:59" means the whole day: a run at its last minute would keep that at midnight from beginning.
    const isWholeDay = hasLateEnd && runsAtMidnight(day + DAY);
    for (const minute of isWholeDay ? minutes.slice(0, -1) : minutes) {
      const time = day + minute * MINUTE;
      // What the clock has shown before was not strictly after `after`, even if it shows it again.
      if (time < clock) continue;
      const instant = instantOfClock(time, timezone);
      if (instant === undefined || instant <= after.getTime()) continue;
      occurrences.push(new Date(instant));
      if (occurrences.length === count) return occurrences;
    }
  }
  return occurrences;
}

/** Minutes of the day: every interval from the window's start, and the window's end. */
function minutesOfWindow(window: WorkflowScheduleWindow, interval: number): number[] {
  const end = timeToMinutes(window.end);
  const minutes: number[] = [];
  for (let minute = timeToMinutes(window.start); minute < end; minute += interval) {
    minutes.push(minute);
  }
  return [...minutes, end];
}

/** Whether the day's last minute is a run for no other reason than that the window ends there. */
function endsLateOffInterval({ start, end }: WorkflowScheduleWindow, interval: number): boolean {
  return end === "23:59" && (timeToMinutes(end) - timeToMinutes(start)) % interval !== 0;
}

/** Whether a fire that was due at `scheduledFor` comes too late to run at `now`. */
export function isWorkflowScheduleFireMissed(options: {
  scheduledFor: ScheduleInstant;
  now: ScheduleInstant;
  missedAfterMs: number;
}): boolean {
  const lateness = new Date(options.now).getTime() - new Date(options.scheduledFor).getTime();
  if (Number.isNaN(lateness)) {
    throw scheduleError("missedTimestampsInvalid", "Schedule missed-fire timestamps are invalid.");
  }
  if (!Number.isFinite(options.missedAfterMs) || options.missedAfterMs < 0) {
    throw scheduleError(
      "missedThresholdInvalid",
      "Schedule missed-fire threshold must be a non-negative number.",
    );
  }
  return lateness >= options.missedAfterMs;
}
