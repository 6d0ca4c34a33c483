import { useTranslation } from "react-i18next";
import { readMultiParamValues, writeMultiParamValues } from "../../../model/params/index.ts";
import type { ControlProps } from "./param-field.tsx";
import styles from "./params-form.module.css";

/** The first choice carries the id, so that a click on the label leads there. */
export function RadioOptions({ id, param, value, disabled, onChange, ...aria }: ControlProps) {
  return (
    <div className={styles.choices} role="radiogroup" {...aria}>
      {param.options!.map((option, index) => (
        <label key={option.value} className={styles.choice}>
          <input
            id={index === 0 ? id : undefined}
            type="radio"
            name={id}
            checked={value === option.value}
            disabled={disabled}
            onChange={() => onChange(option.value)}
          />
          <span title={option.description}>{option.label ?? option.value}</span>
        </label>
      ))}
    </div>
  );
}

export function CheckboxOptions({ id, param, value, disabled, onChange, ...aria }: ControlProps) {
  const chosen = new Set(readMultiParamValues(value));
  const options = param.options!;
  const toggle = (changed: string) => {
    const values = options.map(({ value }) => value);
    const next = values.filter((value) => chosen.has(value) !== (value === changed));
    onChange(writeMultiParamValues(next));
  };
  const { "aria-required": _required, "aria-invalid": _invalid, ...group } = aria;
  return (
    <div className={styles.choices} role="group" {...group}>
      {options.map((option, index) => (
        <label key={option.value} className={styles.choice}>
          <input
            id={index === 0 ? id : undefined}
            type="checkbox"
            checked={chosen.has(option.value)}
            disabled={disabled}
            onChange={() => toggle(option.value)}
          />
          <span title={option.description}>{option.label ?? option.value}</span>
        </label>
      ))}
    </div>
  );
}

export function SelectOptions({ param, onChange, ...props }: ControlProps) {
  const { t } = useTranslation("common");
  const options = param.options!;
  // Typed arguments can hold one that was never offered; the run gets it all the same.
  const isOffered = props.value === "" || options.some(({ value }) => value === props.value);
  return (
    <select {...props} className={styles.input} onChange={(event) => onChange(event.target.value)}>
      {(!param.required || props.value === "") && <option value="">{t("notSet")}</option>}
      {!isOffered && <option value={props.value}>{props.value}</option>}
      {options.map(({ value, label }) => (
        <option key={value} value={value}>
          {label ?? value}
        </option>
      ))}
    </select>
  );
}
