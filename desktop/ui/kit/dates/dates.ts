import { readFixedDateParts, type FixedDateParts } from "@orvanta/shared/i18n/page";

/** What `Date` can read. */
type DesktopTime = Date | string | number;

interface DesktopTimeOptions {
  precision?: "minute" | "second";
  /** An IANA name; the system's own time zone when absent. */
  timeZone?: string;
}

/** `2026-05-01 14:03:11`. Like every text below, null for a time or a time zone that does not exist. */
export function formatDesktopDateTime(
  value: DesktopTime,
  { precision = "second", timeZone }: DesktopTimeOptions = {},
): string | null {
  const parts = readParts(value, timeZone);
  return parts && `${joinDate(parts)} ${joinTime(parts, precision)}`;
}

/** For stored texts: what is no date stays as it is. */
export function formatDateTimeText(text: string): string {
  return formatDesktopDateTime(text) ?? text;
}

/** `05-01 14:03` */
export function formatDesktopMonthDayTime(
  value: DesktopTime,
  { precision = "minute", timeZone }: DesktopTimeOptions = {},
): string | null {
  const parts = readParts(value, timeZone);
  return parts && `${parts.month}-${parts.day} ${joinTime(parts, precision)}`;
}

/** `2026-05-01` */
export function formatDesktopDate(
  value: DesktopTime,
  { timeZone }: Pick<DesktopTimeOptions, "timeZone"> = {},
): string | null {
  const parts = readParts(value, timeZone);
  return parts && joinDate(parts);
}

/** `14:03` */
export function formatDesktopTime(
  value: DesktopTime,
  { precision = "minute", timeZone }: DesktopTimeOptions = {},
): string | null {
  const parts = readParts(value, timeZone);
  return parts && joinTime(parts, precision);
}

function readParts(value: DesktopTime, timeZone: string | undefined): FixedDateParts | null {
  try {
    return readFixedDateParts(value, { timeZone });
  } catch {
    return null;
  }
}

function joinDate({ year, month, day }: FixedDateParts): string {
  return `${year.padStart(4, "0")}-${month}-${day}`;
}

function joinTime(
  { hour, minute, second }: FixedDateParts,
  precision: DesktopTimeOptions["precision"],
): string {
  return precision === "second" ? `${hour}:${minute}:${second}` : `${hour}:${minute}`;
}
