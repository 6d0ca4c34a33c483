/** Dates and times as the application writes them, the same in every language. */
export {
  createCalendarMonth,
  createTodayCalendarDate,
  formatCalendarDate,
  isSameCalendarMonth,
} from "./calendar-dates.ts";
export {
  formatDateTimeText,
  formatDesktopDate,
  formatDesktopDateTime,
  formatDesktopMonthDayTime,
  formatDesktopTime,
} from "./dates.ts";
