/*
 * Draws the choices of a parameter as radio buttons, checkboxes or a list, and shows colour values
 * with a swatch. None of them keeps a state: what is chosen is read from value, and a change goes
 * to onChange as text, for checkboxes by way of readMultiParamValues and writeMultiParamValues.
 * The three controls rely on param.options being there, which resolveParamControl ensures by
 * answering "no-options" for a missing or empty list.
 */
import type { WorkflowParamOption } from "@orvanta/shared/workflow-params";
import { useTranslation } from "react-i18next";
import { Checkbox, Radio, Select, useFieldAttributes } from "../../../kit/controls/index.ts";
import { readMultiParamValues, writeMultiParamValues } from "../../../model/params/index.ts";
import { countColumns } from "./param-control.ts";
import type { ControlProps } from "./param-field.tsx";
import styles from "./option-controls.module.css";

/** More than these don't stand side by side in a narrow dialog. */
const MAX_SEGMENTS = 7;

export function RadioOptions({ param, value, disabled, variant, onChange }: ControlProps) {
  // The id marks the first radio and is the name of them all. Browsers let only one radio of a
  // name be checked, so two fields with the same id in a form would disturb each other.
  const { id, ...aria } = useFieldAttributes();
  const options = param.options!;
  // Segments need the settings variant, two to seven options and no description on any of them. An
  // eighth option, or a single description, brings back the ordinary choices.
  const isSegmented =
    variant === "settings" &&
    options.length > 1 &&
    options.length <= MAX_SEGMENTS &&
    !options.some(({ description }) => description);
  return (
    <div
      className={isSegmented ? styles.segments : styles.choices}
      data-variant={variant}
      data-columns={Math.max(...options.map(countLabelColumns))}
      role="radiogroup"
      {...aria}
    >
      {options.map((option, index) => (
        <Radio
          key={option.value}
          id={index === 0 ? id : undefined}
          name={id}
          checked={value === option.value}
          disabled={disabled}
          note={option.description}
          onChange={() => onChange(option.value)}
        >
          <OptionLabel option={option} />
        </Radio>
      ))}
    </div>
  );
}

export function CheckboxOptions({ param, value, disabled, variant, onChange }: ControlProps) {
  const { id, ...aria } = useFieldAttributes();
  const chosen = new Set(readMultiParamValues(value));
  const options = param.options!;
  const toggle = (changed: string) => {
    const values = options.map((option) => option.value);
    // Keeps an option if exactly one holds: it was chosen, or it is the one being toggled. With a,
    // b, c offered and a, c chosen, toggling b gives a, b, c and toggling a gives c. The result
    // follows the order of the options, not of the clicks, and holds only values that are offered.
    const next = values.filter((other) => chosen.has(other) !== (other === changed));
    onChange(writeMultiParamValues(next));
  };
  return (
    <div
      className={styles.choices}
      data-variant={variant}
      data-columns={Math.max(...options.map(countLabelColumns))}
      role="group"
      aria-labelledby={aria["aria-labelledby"]}
      aria-describedby={aria["aria-describedby"]}
    >
      {options.map((option, index) => (
        <Checkbox
          key={option.value}
          id={index === 0 ? id : undefined}
          name={`${id}-${option.value}`}
          checked={chosen.has(option.value)}
          disabled={disabled}
          note={option.description}
          onChange={() => toggle(option.value)}
        >
          <OptionLabel option={option} />
        </Checkbox>
      ))}
    </div>
  );
}

/**
 * Measures the same text that OptionLabel shows: an empty label falls back to the value. The
 * widest option decides the columns of the whole group.
 */
function countLabelColumns({ label, value }: WorkflowParamOption): number {
  return countColumns(label || value);
}

function OptionLabel({ option: { label, value } }: { option: WorkflowParamOption }) {
  const color = resolveOptionColor(value);
  return (
    <span className={styles.label}>
      {color && <span className={styles.swatch} style={{ background: color }} />}
      {label || value}
    </span>
  );
}

/** A value that is a colour is shown as one. */
export function resolveOptionColor(value: string): string | undefined {
  // Needs # and exactly six hex digits, in either case: " #1A2b3C " gives "#1A2b3C", while "#fff"
  // gives undefined. The result is trimmed and goes straight into the swatch's style.
  return /^#[0-9a-f]{6}$/i.exec(value.trim())?.[0];
}

/**
 * An empty value shows the selectable "not set" entry if the parameter is optional. If it is
 * required, the hidden entry says so instead, and the user can't go back to it after choosing.
 */
export function SelectOptions({ param, value, disabled, onChange }: ControlProps) {
  const { t } = useTranslation("common");
  const options = param.options!;
  const isOffered = options.some((option) => option.value === value);
  return (
    <Select value={value} disabled={disabled} onChange={(event) => onChange(event.target.value)}>
      {!param.required && <option value="">{t("notSet")}</option>}
      {/* The value may be one that isn't offered. It is shown, or the list would show another one. */}
      {!isOffered && (value !== "" || param.required) && (
        <option value={value} hidden>
          {value || t("notSet")}
        </option>
      )}
      {options.map((option) => (
        <option key={option.value} value={option.value}>
          {option.label || option.value}
        </option>
      ))}
    </Select>
  );
}
