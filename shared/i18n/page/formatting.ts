import { getCurrentLocale } from "../index.ts";

export type FixedDateParts = Record<
  "year" | "month" | "day" | "hour" | "minute" | "second",
  string
>;

interface DateOptions {
  /** An IANA name; the system's own time zone when absent. */
  timeZone?: string;
}

/** The parts of a date as digits, the same in every language. */
export function readFixedDateParts(
  value: Date | string | number,
  { timeZone }: DateOptions = {},
): FixedDateParts {
  const date = value instanceof Date ? value : new Date(value);
  // The formatter refuses such a date as well, but each browser in words of its own.
  if (Number.isNaN(date.getTime())) throw new RangeError("Invalid time value");
  const parts = new Intl.DateTimeFormat("en-US", {
    year: "numeric",
    month: "2-digit",
    day: "2-digit",
    hour: "2-digit",
    minute: "2-digit",
    second: "2-digit",
    hourCycle: "h23",
    timeZone,
  }).formatToParts(date);
  const digits = parts.filter(({ type }) => type !== "literal");
  return Object.fromEntries(digits.map(({ type, value }) => [type, value])) as FixedDateParts;
}

/** `2025-03-09 07:05:00` */
export function formatDateTime(value: Date | string | number, options?: DateOptions): string {
  const { year, month, day, hour, minute, second } = readFixedDateParts(value, options);
  return `${year.padStart(4, "0")}-${month}-${day} ${hour}:${minute}:${second}`;
}

export function formatNumber(value: number, options?: Intl.NumberFormatOptions): string {
  return new Intl.NumberFormat(getCurrentLocale(), options).format(value);
}

let collator: { locale: string; compare: Intl.Collator["compare"] } | undefined;

/** The order in which readers of the current language look for names. */
export function compareStrings(left: string, right: string): number {
  const locale = getCurrentLocale();
  // One for a whole list: to make one takes longer than to compare with it.
  if (collator?.locale !== locale) {
    collator = { locale, compare: new Intl.Collator(locale).compare };
  }
  return collator.compare(left, right);
}
