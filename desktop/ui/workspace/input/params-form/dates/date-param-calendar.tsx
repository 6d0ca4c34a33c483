import { DATE_FORMAT, parseDateRange, parseExactDate } from "@orvanta/shared/workflow-params";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../../../kit/controls/index.ts";
import { DayCalendar, RangeCalendar } from "../../../../kit/dates/calendar/index.ts";
import { formatCalendarDate } from "../../../../kit/dates/index.ts";
import { isEnter } from "../../../../kit/focus/index.ts";
import { validateDateParamValue, type DateParamControl } from "../../../../model/params/index.ts";
import { TimeInput } from "./time-input.tsx";
import styles from "./dates.module.css";

export interface DateParamCalendarProps {
  /** Of the field. */
  id: string;
  control: Exclude<DateParamControl, "time">;
  value: string;
  /** Hears the value once it is complete. */
  onChange(value: string): void;
  /** Hears a day and time before they are confirmed, and the empty text as long as one of them is missing. */
  onDraftChange(draft: string): void;
}

/** The calendar of a field. It begins with the value, unless that can't be read. */
export function DateParamCalendar(props: DateParamCalendarProps) {
  const { control, value, onChange } = props;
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
      return <DateTimeCalendar {...props} value={valid} />;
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

/** A day and a time, which are confirmed together. */
function DateTimeCalendar({ id, value, onChange, onDraftChange }: DateParamCalendarProps) {
  const { t } = useTranslation("common");
  const [initialDate = "", initialTime = "00:00:00"] = value ? value.split("T") : [];
  const [date, setDate] = useState(initialDate);
  const [time, setTime] = useState(initialTime);
  const join = (day: string, hour: string) => (day && hour ? `${day}T${hour}` : "");
  const draft = join(date, time);
  const confirm = () => draft && onChange(draft);
  return (
    <>
      <DayCalendar
        day={parseExactDate(date, DATE_FORMAT)}
        onDayChange={(day) => {
          const next = formatCalendarDate(day);
          setDate(next);
          onDraftChange(join(next, time));
        }}
      />
      <div className={styles.time}>
        <label htmlFor={`${id}-time`}>{t("dateTimeLabel")}</label>
        <TimeInput
          id={`${id}-time`}
          // Its own label, not that of the field around.
          aria-labelledby={undefined}
          value={time}
          onValueChange={(next) => {
            setTime(next);
            onDraftChange(join(date, next));
          }}
          onKeyDown={(event) => isEnter(event) && confirm()}
        />
        <Button variant="primary" disabled={!draft} onClick={confirm}>
          {t("confirm")}
        </Button>
      </div>
    </>
  );
}
