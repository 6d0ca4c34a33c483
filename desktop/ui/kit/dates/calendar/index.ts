/** Where the user picks days. It is large: import it when the first one is needed. */
export { DayCalendar } from "./day-calendar.tsx";
export { RangeCalendar } from "./range-calendar.tsx";
