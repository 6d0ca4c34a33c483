import { useTranslation } from "react-i18next";
import { Checkbox, Radio, Select, useFieldAttributes } from "../../../kit/controls/index.ts";
import { readMultiParamValues, writeMultiParamValues } from "../../../model/params/index.ts";
import type { ControlProps } from "./param-field.tsx";
import styles from "./params-form.module.css";

export function RadioOptions({ param, value, disabled, onChange }: ControlProps) {
  const { id, ...aria } = useFieldAttributes();
  return (
    <div className={styles.choices} role="radiogroup" {...aria}>
      {param.options!.map((option) => (
        <Radio
          key={option.value}
          name={id}
          checked={value === option.value}
          disabled={disabled}
          onChange={() => onChange(option.value)}
        >
          <span title={option.description}>{option.label ?? option.value}</span>
        </Radio>
      ))}
    </div>
  );
}

export function CheckboxOptions({ param, value, disabled, onChange }: ControlProps) {
  const chosen = new Set(readMultiParamValues(value));
  const options = param.options!;
  const toggle = (changed: string) => {
    const values = options.map(({ value }) => value);
    const next = values.filter((value) => chosen.has(value) !== (value === changed));
    onChange(writeMultiParamValues(next));
  };
  const field = useFieldAttributes();
  return (
    <div
      className={styles.choices}
      role="group"
      aria-labelledby={field["aria-labelledby"]}
      aria-describedby={field["aria-describedby"]}
    >
      {options.map((option) => (
        <Checkbox
          key={option.value}
          checked={chosen.has(option.value)}
          disabled={disabled}
          onChange={() => toggle(option.value)}
        >
          <span title={option.description}>{option.label ?? option.value}</span>
        </Checkbox>
      ))}
    </div>
  );
}

export function SelectOptions({ param, value, disabled, onChange }: ControlProps) {
  const { t } = useTranslation("common");
  const options = param.options!;
  // Typed arguments can hold one that was never offered; the run gets it all the same.
  const isOffered = value === "" || options.some((option) => option.value === value);
  return (
    <Select value={value} disabled={disabled} onChange={(event) => onChange(event.target.value)}>
      {(!param.required || value === "") && <option value="">{t("notSet")}</option>}
      {!isOffered && <option value={value}>{value}</option>}
      {options.map((option) => (
        <option key={option.value} value={option.value}>
          {option.label ?? option.value}
        </option>
      ))}
    </Select>
  );
}
