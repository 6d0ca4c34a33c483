/*
 * Edits a date, a time or both with the browser's own inputs, and a range with two of them. Values
 * go in and out as one text, a range as its two days around a slash.
 */
import { Input } from "../../../kit/controls/index.ts";
import type { DateParamControl } from "../../../model/params/index.ts";
import type { ControlProps } from "./param-field.tsx";
import styles from "./params-form.module.css";

const INPUT_TYPES = { date: "date", time: "time", datetime: "datetime-local" } as const;

/** The browser's own pickers write the formats of parameters, but leave out seconds that are 0. */
function withSeconds(text: string): string {
  // "09:30" becomes "09:30:00". A plain date, an empty text and a time with seconds stay as they
  // are.
  return /(^|T)\d\d:\d\d$/.test(text) ? `${text}:00` : text;
}

export function DateControl({
  control,
  value,
  disabled,
  onChange,
}: ControlProps & { control: DateParamControl }) {
  if (control !== "date-range") {
    return (
      <Input
        disabled={disabled}
        type={INPUT_TYPES[control]}
        step={control === "date" ? undefined : 1}
        value={value}
        onChange={(event) => onChange(withSeconds(event.target.value))}
      />
    );
  }
  const [from = "", to = ""] = value.split("/");
  // A range with one day keeps its slash, as in "2024-05-01/", so the day stays on its side.
  // Without days it is empty, not "/".
  const change = (days: string[]) => onChange(days.some(Boolean) ? days.join("/") : "");
  const day = { disabled, type: "date" };
  return (
    <span className={styles.range}>
      <Input {...day} value={from} onChange={(event) => change([event.target.value, to])} />
      <span aria-hidden>–</span>
      <Input
        {...day}
        id={undefined}
        value={to}
        onChange={(event) => change([from, event.target.value])}
      />
    </span>
  );
}
