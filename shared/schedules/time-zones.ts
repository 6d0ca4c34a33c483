/**
 * Clocks of IANA time zones.
 *
 * A clock reading is kept as the milliseconds that the same date and time have in UTC, so that days,
 * weekdays and minutes are plain arithmetic on one number.
 */
import { scheduleError } from "./errors.ts";

export const MINUTE = 60_000;
export const DAY = 24 * 60 * MINUTE;

const formats = new Map<string, Intl.DateTimeFormat>();

function clockFormat(timezone: string): Intl.DateTimeFormat {
  let format = formats.get(timezone);
  if (!format) {
    format = new Intl.DateTimeFormat("en-US", {
      timeZone: timezone,
      hourCycle: "h23",
      year: "numeric",
      month: "numeric",
      day: "numeric",
      hour: "numeric",
      minute: "numeric",
      second: "numeric",
    });
    formats.set(timezone, format);
  }
  return format;
}

export function validateWorkflowScheduleTimezone(text: string): string {
  const timezone = text.trim();
  if (timezone === "") {
    throw scheduleError("timezoneRequired", "Schedule timezone must be a non-empty IANA timezone.");
  }
  try {
    clockFormat(timezone);
  } catch {
    throw scheduleError("timezoneInvalid", `Schedule timezone "${timezone}" is invalid.`, {
      timezone,
    });
  }
  return timezone;
}

/** What the zone's clock shows at an instant, to the second. */
export function clockAt(instant: number, timezone: string): number {
  const parts: Partial<Record<Intl.DateTimeFormatPartTypes, number>> = {};
  for (const { type, value } of clockFormat(timezone).formatToParts(instant)) {
    parts[type] = Number(value);
  }
  const { year = 0, month = 1, day, hour, minute, second } = parts;
  return Date.UTC(year, month - 1, day, hour, minute, second);
}

/**
 * The instant at which the zone's clock shows `clock`: the first of two when clocks go back over it,
 * none when they jump over it.
 */
export function instantOfClock(clock: number, timezone: string): number | undefined {
  // No zone is a day away from UTC, so the offsets in force a day to either side are all that apply.
  const offsets = [clock - DAY, clock + DAY].map((near) => clockAt(near, timezone) - near);
  const instants = offsets
    .map((offset) => clock - offset)
    .filter((instant) => clockAt(instant, timezone) === clock);
  return instants.length > 0 ? Math.min(...instants) : undefined;
}
