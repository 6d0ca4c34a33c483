import { createTodayCalendarDate } from "../calendar-dates.ts";
import { MonthGrid } from "./month-grid.tsx";

interface DayCalendarProps {
  day: Date | undefined;
  disabled?: boolean;
  onDayChange(day: Date): void;
}

/** One day to choose. The keyboard stands on the chosen one at first. */
export function DayCalendar({ day, disabled, onDayChange }: DayCalendarProps) {
  return (
    <MonthGrid
      mode="single"
      autoFocus
      defaultMonth={day ?? createTodayCalendarDate()}
      selected={day}
      disabled={disabled}
      // A click on the chosen day would take it away.
      onSelect={(next) => next && onDayChange(next)}
    />
  );
}
