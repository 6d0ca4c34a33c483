/** Days and times as parameters hold them: exact formats without a time zone, read as UTC. */

export const DATE_FORMAT = "yyyy-MM-dd";
export const TIME_FORMAT = "HH:mm:ss";
export const DATETIME_FORMAT = "yyyy-MM-dd'T'HH:mm:ss";

/** The ISO-8601 time that a text of each format stands for. */
const ISO_TIMES: Record<string, (text: string) => string> = {
  // Noon is the same day in nearly every time zone.
  [DATE_FORMAT]: (text) => `${text}T12:00:00.000Z`,
  [TIME_FORMAT]: (text) => `2000-01-01T${text}.000Z`,
  [DATETIME_FORMAT]: (text) => `${text}.000Z`,
};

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

export function parseExactDate(text: string, format: string): Date | undefined {
  const iso = ISO_TIMES[format]?.(text);
  // A longer text has a year of more than four digits.
  if (iso?.length !== "yyyy-MM-ddTHH:mm:ss.000Z".length) return undefined;
  const date = new Date(iso);
  if (Number.isNaN(date.getTime()) || date.getUTCFullYear() === 0) return undefined;
  // 30 February reads as 2 March, which is written differently.
  return date.toISOString() === iso ? date : undefined;
}

export function parseDateRange(text: string): { from: Date; to: Date } | undefined {
  const [from, to, ...rest] = text.split("/").map((day) => parseExactDate(day, DATE_FORMAT));
  return from && to && rest.length === 0 ? { from, to } : undefined;
}

export function parseDateParts(text: string): DateParts | undefined {
  const date = parseExactDate(text, DATE_FORMAT);
  return date && readDateParts(date);
}

export function parseTimeParts(text: string): TimeParts | undefined {
  const date = parseExactDate(text, TIME_FORMAT);
  return date && readTimeParts(date);
}

export function parseDateTimeParts(text: string): { date: DateParts; time: TimeParts } | undefined {
  const date = parseExactDate(text, DATETIME_FORMAT);
  return date && { date: readDateParts(date), time: readTimeParts(date) };
}

function readDateParts(date: Date): DateParts {
  return { year: date.getUTCFullYear(), month: date.getUTCMonth() + 1, day: date.getUTCDate() };
}

function readTimeParts(date: Date): TimeParts {
  return { hour: date.getUTCHours(), minute: date.getUTCMinutes(), second: date.getUTCSeconds() };
}
