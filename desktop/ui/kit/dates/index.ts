/** Dates and times as the application writes them, the same in every language. */
export {
  formatDesktopDate,
  formatDesktopDateTime,
  formatDesktopMonthDayTime,
  formatDesktopTime,
} from "./dates.ts";
