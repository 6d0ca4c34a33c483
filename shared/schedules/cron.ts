/**
 * Cron triggers: minute, hour, day of month, month, weekday, in the zone of the schedule.
 *
 * When both days are restricted, either one is enough. A fixed time of day that the clock skips runs
 * as soon as the clock goes on, and one that comes twice runs once; steps and wildcards follow the
 * clock and skip or repeat with it.
 */
import { describeError } from "@orvanta/shared/errors";
import { Cron, CronPattern, type CronOptions } from "croner";
import { scheduleError } from "./errors.ts";

const SYNTAX = {
  mode: "5-part",
  sloppyRanges: true,
  fixedTimeRule: "no-wildcard",
} satisfies CronOptions;

export function validateFiveFieldCron(expression: string, timezone?: string): void {
  if (expression.trim().split(/\s+/).length !== 5) {
    throw scheduleError(
      "cronFiveFields",
      "Schedule Cron expression must contain exactly five fields.",
    );
  }
  try {
    // The pattern first: the parser takes any text with a colon for a date.
    new CronPattern(expression, timezone, SYNTAX);
    if (nextCronOccurrences(expression, timezone, new Date(), 1).length === 0) {
      throw new Error("no date ever matches it.");
    }
  } catch (error) {
    const details = describeError(error).replace(/^CronPattern: /, "");
    throw scheduleError("cronInvalid", `Schedule Cron expression is invalid: ${details}`, {
      details,
    });
  }
}

/** The next `count` matches after `after`; fewer when the calendar ends. Takes a checked expression. */
export function nextCronOccurrences(
  expression: string,
  timezone: string | undefined,
  after: Date,
  count: number,
): Date[] {
  return new Cron(expression, { ...SYNTAX, timezone }).nextRuns(count, after);
}
