import { formatDesktopDateTime, formatDesktopMonthDayTime } from "../kit/dates/index.ts";

/** `05-01 14:03`, in another year than now `2025-05-01 14:03`. Null for a time that does not exist. */
export function formatShortDateTime(time: Date, now: Date): string | null {
  return time.getFullYear() === now.getFullYear()
    ? formatDesktopMonthDayTime(time)
    : formatDesktopDateTime(time, { precision: "minute" });
}
