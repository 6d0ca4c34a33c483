import type { DateParamControl } from "../../../model/params/index.ts";
import type { ControlProps } from "./param-field.tsx";
import styles from "./params-form.module.css";

const INPUT_TYPES = { date: "date", time: "time", datetime: "datetime-local" } as const;

/** The browser's own pickers write the formats of parameters, but leave out seconds that are 0. */
function withSeconds(text: string): string {
  return /(^|T)\d\d:\d\d$/.test(text) ? `${text}:00` : text;
}

export function DateControl({
  control,
  param: _param,
  value,
  onChange,
  ...props
}: ControlProps & { control: DateParamControl }) {
  if (control !== "date-range") {
    return (
      <input
        {...props}
        className={styles.input}
        type={INPUT_TYPES[control]}
        step={control === "date" ? undefined : 1}
        value={value}
        onChange={(event) => onChange(withSeconds(event.target.value))}
      />
    );
  }
  const [from = "", to = ""] = value.split("/");
  const change = (days: string[]) => onChange(days.some(Boolean) ? days.join("/") : "");
  const day = { ...props, className: styles.input, type: "date" };
  return (
    <span className={styles.range}>
      <input {...day} value={from} onChange={(event) => change([event.target.value, to])} />
      <span aria-hidden>–</span>
      <input
        {...day}
        id={undefined}
        value={to}
        onChange={(event) => change([from, event.target.value])}
      />
    </span>
  );
}
