import { useState } from "react";
import {
  createCalendarMonth,
  createTodayCalendarDate,
  isSameCalendarMonth,
} from "../calendar-dates.ts";
import { MonthGrid } from "./month-grid.tsx";
import styles from "./range-calendar.module.css";

interface CalendarRange {
  from: Date;
  to: Date;
}

interface RangeCalendarProps {
  range: CalendarRange | undefined;
  disabled?: boolean;
  onRangeChange(range: CalendarRange): void;
}

/** A first and a last day to choose. The first click begins a new range, whatever is shown. */
export function RangeCalendar({ range, disabled, onRangeChange }: RangeCalendarProps) {
  const [start, setStart] = useState<Date>();
  const startMonth = range?.from ?? createTodayCalendarDate();

  function pick(day: Date): void {
    if (!start) setStart(day);
    else if (day >= start) onRangeChange({ from: start, to: day });
  }

  const grid = {
    mode: "range",
    selected: start ? { from: start, to: undefined } : range,
    disabled: disabled || (start && { before: start }),
    onSelect: (_: unknown, day: Date) => pick(day),
  } as const;
  return (
    <div className={styles.months}>
      <MonthGrid {...grid} autoFocus defaultMonth={startMonth} />
      <MonthGrid {...grid} className={styles.end} defaultMonth={findEndMonth(startMonth, range)} />
    </div>
  );
}

/** The second grid shows the end of the range, unless the first one does. */
function findEndMonth(startMonth: Date, range: CalendarRange | undefined): Date {
  if (range && !isSameCalendarMonth(range.to, startMonth)) return range.to;
  return createCalendarMonth(startMonth.getUTCFullYear(), startMonth.getUTCMonth() + 1);
}
