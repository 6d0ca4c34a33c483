/** Days as the calendar keeps them: noon UTC, which no time zone moves to another day. */

export const MIN_CALENDAR_YEAR = 1;
export const MAX_CALENDAR_YEAR = 9999;
/** How many years can be chosen from at a time. */
const CALENDAR_YEAR_WINDOW = 201;

function createCalendarDate(year: number, monthIndex: number, day: number): Date {
  const date = new Date(0);
  // Unlike the constructor, this doesn't take the year 50 for 1950.
  date.setUTCFullYear(year, monthIndex, day);
  date.setUTCHours(12);
  return date;
}

/** The first day of a month. Month 12 is January of the next year. */
export function createCalendarMonth(year: number, monthIndex: number): Date {
  const month = year * 12 + monthIndex;
  const first = MIN_CALENDAR_YEAR * 12;
  const last = MAX_CALENDAR_YEAR * 12 + 11;
  return createCalendarDate(0, Math.min(Math.max(month, first), last), 1);
}

/** The day that it is for the user. */
export function createTodayCalendarDate(): Date {
  const now = new Date();
  return createCalendarDate(now.getFullYear(), now.getMonth(), now.getDate());
}

export function isSameCalendarMonth(a: Date, b: Date): boolean {
  return formatCalendarDate(a).slice(0, 7) === formatCalendarDate(b).slice(0, 7);
}

/** `2026-05-01` */
export function formatCalendarDate(date: Date): string {
  return date.toISOString().slice(0, 10);
}

/** The years around the one shown, as far as there are any. */
export function listCalendarYears(shownYear: number): number[] {
  const last = MAX_CALENDAR_YEAR - CALENDAR_YEAR_WINDOW + 1;
  const first = shownYear - Math.floor(CALENDAR_YEAR_WINDOW / 2);
  const start = Math.min(Math.max(first, MIN_CALENDAR_YEAR), last);
  return Array.from({ length: CALENDAR_YEAR_WINDOW }, (_, index) => start + index);
}
