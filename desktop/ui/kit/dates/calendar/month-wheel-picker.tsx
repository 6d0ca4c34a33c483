/*
 * A button that names the shown month opens a popover with one wheel for years and one for months.
 * The wheels write to a draft in the popover's own state, and only the done button joins both into
 * one date and hands it to the caller. The popover is mounted only while it is open, so each
 * opening starts from the month shown at that time, and closing it in another way drops the draft.
 */
import { ChevronDown } from "lucide-react";
import { useRef, useState, type RefObject } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../controls/index.ts";
import { Popover } from "../../overlays/index.ts";
import { createCalendarMonth, listCalendarYears } from "../calendar-dates.ts";
import { CalendarWheelColumn } from "./wheel-column.tsx";
import styles from "./month-wheel-picker.module.css";

/**
 * Counted from 0, as `Date` does, so that a value goes to `createCalendarMonth` as it is; only the
 * labels add 1.
 */
const MONTHS = Array.from({ length: 12 }, (_, month) => month);

interface CalendarMonthWheelPickerProps {
  /** Any day of the month that is shown. */
  month: Date;
  /**
   * Gets the first day of the month, and only once the done button is pressed, not while a wheel
   * turns.
   */
  onMonthChange(month: Date): void;
}

/** Says which month is shown, and leads to any other. It changes nothing that is chosen. */
export function CalendarMonthWheelPicker(props: CalendarMonthWheelPickerProps) {
  const { month, onMonthChange } = props;
  const { t } = useTranslation("common");
  const trigger = useRef<HTMLButtonElement>(null);
  const [isOpen, setIsOpen] = useState(false);
  // Read in UTC, like the grid: in a zone behind it, local getters would name April for midnight
  // UTC on the first of May.
  const value = t("calendarMonthYearLabel", {
    year: month.getUTCFullYear(),
    month: month.getUTCMonth() + 1,
  });
  return (
    <>
      <Button
        ref={trigger}
        variant="ghost"
        aria-label={t("selectMonthYearCurrent", { value })}
        aria-haspopup="dialog"
        aria-expanded={isOpen}
        onClick={() => setIsOpen(!isOpen)}
      >
        {value}
        <ChevronDown />
      </Button>
      {isOpen && (
        <MonthWheelPopover
          month={month}
          anchorRef={trigger}
          onClose={() => setIsOpen(false)}
          onMonthChange={onMonthChange}
        />
      )}
    </>
  );
}

interface MonthWheelPopoverProps extends CalendarMonthWheelPickerProps {
  anchorRef: RefObject<HTMLElement | null>;
  onClose(): void;
}

function MonthWheelPopover(props: MonthWheelPopoverProps) {
  const { month: shown, anchorRef, onClose, onMonthChange } = props;
  const { t } = useTranslation("common");
  const yearColumn = useRef<HTMLDivElement>(null);
  const monthColumn = useRef<HTMLDivElement>(null);
  // Both are read from the shown month on mount alone; a later change of the prop leaves the draft
  // as it is.
  const [year, setYear] = useState(shown.getUTCFullYear());
  const [month, setMonth] = useState(shown.getUTCMonth());
  // Built around the shown year and not the drafted one, so that the rows stay in place while the
  // wheel turns. For 2026 they run from 1926 to 2126; a year beyond takes another opening.
  const years = listCalendarYears(shown.getUTCFullYear());
  return (
    <Popover
      anchorRef={anchorRef}
      ariaLabel={t("selectMonthYear")}
      placement="bottom"
      initialFocusRef={yearColumn}
      trapFocus
      data-slot="rwi-calendar-wheel-popover"
      className={styles.popover}
      onClose={onClose}
    >
      <div className={styles.header}>
        <Button variant="ghost" size="sm" onClick={onClose}>
          {t("cancel")}
        </Button>
        <Button
          variant="soft"
          size="sm"
          onClick={() => {
            onMonthChange(createCalendarMonth(year, month));
            onClose();
          }}
        >
          {t("done")}
        </Button>
      </div>
      <div className={styles.columns}>
        <CalendarWheelColumn
          ref={yearColumn}
          label={t("calendarYearColumn")}
          options={years.map((value) => ({
            value,
            label: t("calendarYearLabel", { year: value }),
          }))}
          value={year}
          onChange={setYear}
        />
        <CalendarWheelColumn
          ref={monthColumn}
          label={t("calendarMonthColumn")}
          options={MONTHS.map((value) => ({
            value,
            label: t("calendarMonthLabel", { month: value + 1 }),
          }))}
          value={month}
          onChange={setMonth}
        />
      </div>
    </Popover>
  );
}
