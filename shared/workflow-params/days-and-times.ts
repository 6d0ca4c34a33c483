/**
 * Days and times as parameters hold them: exact texts without a time zone, read as UTC. Forms, schedules and runs
 * read them here.
 */

export const DATE_FORMAT = "yyyy-MM-dd";
export const TIME_FORMAT = "HH:mm:ss";
export const DATETIME_FORMAT = "yyyy-MM-dd'T'HH:mm:ss";

export interface DateParts {
  year: number;
  month: number;
  day: number;
}

export interface TimeParts {
  hour: number;
  minute: number;
  second: number;
}

export function parseDateParts(text: string): DateParts | undefined {
  const match = /^(\d{4})-(\d{2})-(\d{2})$/.exec(text);
  if (!match) return undefined;
  const [year, month, day] = match.slice(1).map(Number) as [number, number, number];
  const monthLengths = [31, isLeapYear(year) ? 29 : 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31];
  // Month 00 or 13 finds no length, so 0 stands in and no day fits; "2023-02-29" fails as 29 > 28,
  // and year 0000 is refused too.
  const isDay = year >= 1 && day >= 1 && day <= (monthLengths[month - 1] ?? 0);
  return isDay ? { year, month, day } : undefined;
}

/**
 * 2024 and 2000 are leap years, 1900 is not.
 */
export function isLeapYear(year: number): boolean {
  return (year % 4 === 0 && year % 100 !== 0) || year % 400 === 0;
}

export function parseTimeParts(text: string): TimeParts | undefined {
  const match = /^([01]\d|2[0-3]):([0-5]\d):([0-5]\d)$/.exec(text);
  if (!match) return undefined;
  const [hour, minute, second] = match.slice(1).map(Number) as [number, number, number];
  return { hour, minute, second };
}

/**
 * Cuts at fixed places: ten characters of date, "T", then the time, whose anchored pattern refuses
 * anything behind the seconds, such as "Z".
 */
export function parseDateTimeParts(text: string): { date: DateParts; time: TimeParts } | undefined {
  const date = parseDateParts(text.slice(0, 10));
  const time = parseTimeParts(text.slice(11));
  return date && time && text[10] === "T" ? { date, time } : undefined;
}

/**
 * The parts are checked before a Date is built, so a day that the calendar lacks gives undefined,
 * as does a format other than the three constants.
 */
export function parseExactDate(text: string, format: string): Date | undefined {
  switch (format) {
    case DATE_FORMAT:
      // Noon is the same day in nearly every time zone.
      return parseDateParts(text) && new Date(`${text}T12:00:00.000Z`);
    case TIME_FORMAT:
      // A Date needs some day: with the same one for each time, results compare by time of day
      // alone.
      return parseTimeParts(text) && new Date(`2000-01-01T${text}.000Z`);
    case DATETIME_FORMAT:
      return parseDateTimeParts(text) && new Date(`${text}.000Z`);
    default:
      return undefined;
  }
}

/** The order of the two days is not looked at. */
export function parseDateRange(text: string): { from: Date; to: Date } | undefined {
  // A third part lands in `rest` and refuses the text even if it is no day itself; a single day
  // leaves `to` undefined.
  const [from, to, ...rest] = text.split("/").map((day) => parseExactDate(day, DATE_FORMAT));
  return from && to && rest.length === 0 ? { from, to } : undefined;
}
