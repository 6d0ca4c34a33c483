import { ChevronLeft, ChevronRight } from "lucide-react";
import {
  DayPicker,
  TZDate,
  useDayPicker,
  type CustomComponents,
  type DayPickerProps,
  type MonthCaptionProps,
} from "react-day-picker";
import { enUS } from "react-day-picker/locale/en-US";
import { zhCN } from "react-day-picker/locale/zh-CN";
import { useTranslation } from "react-i18next";
import {
  createCalendarMonth,
  createTodayCalendarDate,
  MAX_CALENDAR_YEAR,
  MIN_CALENDAR_YEAR,
} from "../calendar-dates.ts";
import { CalendarMonthWheelPicker } from "./month-wheel-picker.tsx";
import styles from "./month-grid.module.css";

const FIRST_MONTH = createCalendarMonth(MIN_CALENDAR_YEAR, 0);
const LAST_MONTH = createCalendarMonth(MAX_CALENDAR_YEAR, 11);
const LAST_DAY = new Date(Date.UTC(MAX_CALENDAR_YEAR, 11, 31, 12));

const components: Partial<CustomComponents> = {
  MonthCaption,
  CaptionLabel: (props) => <span {...props} data-unseen />,
  Chevron: ({ orientation }) => (orientation === "left" ? <ChevronLeft /> : <ChevronRight />),
};

/** One month, whose days can be picked. Which ones are chosen is the caller's. */
export function MonthGrid({ disabled, ...props }: DayPickerProps) {
  const { i18n } = useTranslation();
  const closed = [disabled ?? []].flat();
  return (
    <DayPicker
      {...props}
      locale={i18n.language.startsWith("zh") ? zhCN : enUS}
      timeZone="UTC"
      today={createTodayCalendarDate()}
      startMonth={FIRST_MONTH}
      endMonth={LAST_MONTH}
      // The weeks of the last month go on into years that can't be written.
      disabled={[...closed, { before: FIRST_MONTH }, { after: LAST_DAY }]}
      fixedWeeks
      showOutsideDays
      navLayout="around"
      components={components}
      classNames={styles}
    />
  );
}

/** The month is a button that leads to any other; as plain text it is there for screen readers. */
function MonthCaption({ calendarMonth, className, children }: MonthCaptionProps) {
  const { goToMonth } = useDayPicker();
  return (
    <div className={className}>
      {children}
      <CalendarMonthWheelPicker
        month={calendarMonth.date}
        // A plain date would be taken for one of the user's time zone, where the month may begin a day earlier.
        onMonthChange={(month) => goToMonth(new TZDate(month, "UTC"))}
      />
    </div>
  );
}
