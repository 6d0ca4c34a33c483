import { DATE_FORMAT, parseDateRange, parseExactDate } from "@orvanta/shared/workflow-params";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Button, Input } from "../../../../kit/controls/index.ts";
import { DayCalendar, RangeCalendar } from "../../../../kit/dates/calendar/index.ts";
import { formatCalendarDate } from "../../../../kit/dates/index.ts";
import { validateDateParamValue, type DateParamControl } from "../../../../model/params/index.ts";
import { normalizeNativeTimeValue } from "./date-texts.ts";
import styles from "./dates.module.css";

export interface DateParamCalendarProps {
  /** Of the field. */
  id: string;
  control: Exclude<DateParamControl, "time">;
  value: string;
  /** Hears the value once it is complete. */
  onChange(value: string): void;
}

/** The calendar of a field. It begins with the value, unless that can't be read. */
export function DateParamCalendar({ id, control, value, onChange }: DateParamCalendarProps) {
  const valid = validateDateParamValue(control, value) === undefined ? value : "";
  switch (control) {
    case "date":
      return (
        <DayCalendar
          day={parseExactDate(valid, DATE_FORMAT)}
          onDayChange={(day) => onChange(formatCalendarDate(day))}
        />
      );
    case "datetime":
      return <DateTimeCalendar id={id} value={valid} onChange={onChange} />;
    default:
      return (
        <RangeCalendar
          range={parseDateRange(valid)}
          onRangeChange={({ from, to }) =>
            onChange(`${formatCalendarDate(from)}/${formatCalendarDate(to)}`)
          }
        />
      );
  }
}

/** A day and a time. Nothing is written before both are confirmed. */
function DateTimeCalendar({ id, value, onChange }: Omit<DateParamCalendarProps, "control">) {
  const { t } = useTranslation("common");
  const [date = "", initialTime = "00:00:00"] = value ? value.split("T") : [];
  const [day, setDay] = useState(parseExactDate(date, DATE_FORMAT));
  const [time, setTime] = useState(initialTime);
  return (
    <>
      <DayCalendar day={day} onDayChange={setDay} />
      <div className={styles.time}>
        <label htmlFor={`${id}-time`}>{t("dateTimeLabel")}</label>
        <Input
          id={`${id}-time`}
          // Its own label, not that of the field around.
          aria-labelledby={undefined}
          type="time"
          step={1}
          value={time}
          onChange={(event) => setTime(normalizeNativeTimeValue(event.target.value))}
        />
        <Button
          variant="primary"
          disabled={!day || time === ""}
          onClick={() => day && onChange(`${formatCalendarDate(day)}T${time}`)}
        >
          {t("confirm")}
        </Button>
      </div>
    </>
  );
}
