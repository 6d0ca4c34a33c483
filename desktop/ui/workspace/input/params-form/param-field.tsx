import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useId, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { isDateParamControl } from "../../../model/params/index.ts";
import { DateControl } from "./date-control.tsx";
import { FileControl, type UploadFiles } from "./file-control.tsx";
import { resolveOptionControl } from "./option-control.ts";
import { CheckboxOptions, RadioOptions, SelectOptions } from "./option-controls.tsx";
import styles from "./params-form.module.css";

/** What every control gets. Its label, description and message stand around it. */
export interface ControlProps {
  id: string;
  param: WorkflowParamDefinition;
  value: string;
  disabled?: boolean;
  onChange(value: string): void;
  "aria-labelledby": string;
  "aria-describedby"?: string;
  "aria-invalid"?: boolean;
  "aria-required"?: boolean;
}

interface ParamFieldProps {
  param: WorkflowParamDefinition;
  value: string;
  issue?: string;
  disabled?: boolean;
  onChange(value: string): void;
  onUploadFiles?: UploadFiles;
}

export function ParamField({ issue, onUploadFiles, ...state }: ParamFieldProps) {
  const id = useId();
  const { label, name, description, required, type } = state.param;
  const choice = type === "boolean" ? undefined : resolveOptionControl(state.param);
  const isGroup = choice === "radio" || choice === "checkboxes";
  const notes = [description && `${id}-description`, issue && `${id}-issue`].filter(Boolean);
  const control: ControlProps = {
    ...state,
    id,
    "aria-labelledby": `${id}-label`,
    "aria-describedby": notes.join(" ") || undefined,
    "aria-invalid": issue ? true : undefined,
    "aria-required": required,
  };
  return (
    <div className={styles.field} data-issue={issue}>
      {/* A click on the label of a group would choose its first option. */}
      <label id={`${id}-label`} htmlFor={isGroup ? undefined : id} className={styles.label}>
        {label?.trim() || name}
        {required && <span aria-hidden> *</span>}
      </label>
      {renderControl(control, choice, onUploadFiles)}
      {description && (
        <p id={`${id}-description`} className={styles.description}>
          {description}
        </p>
      )}
      {issue && (
        <p id={`${id}-issue`} className={styles.issue}>
          {issue}
        </p>
      )}
    </div>
  );
}

function renderControl(
  props: ControlProps,
  choice: ReturnType<typeof resolveOptionControl>,
  onUploadFiles?: UploadFiles,
): ReactNode {
  const { type, control } = props.param;
  if (type === "boolean") return <BooleanControl {...props} />;
  if (choice === "none") return <NoOptions />;
  if (choice === "checkboxes") return <CheckboxOptions {...props} />;
  if (choice === "radio") return <RadioOptions {...props} />;
  if (choice === "select") return <SelectOptions {...props} />;
  if (type === "file") return <FileControl {...props} onUploadFiles={onUploadFiles} />;
  if (isDateParamControl(control)) return <DateControl {...props} control={control} />;
  return <TextControl {...props} />;
}

function NoOptions() {
  const { t } = useTranslation("common");
  return <p className={styles.description}>{t("noOptions")}</p>;
}

function BooleanControl({ param: _param, value, onChange, ...props }: ControlProps) {
  const { t } = useTranslation("common");
  const isOn = value === "true";
  return (
    <span className={styles.choice}>
      <input
        {...props}
        type="checkbox"
        checked={isOn}
        onChange={(event) => onChange(String(event.target.checked))}
      />
      <span aria-hidden>{isOn ? t("booleanYes") : t("booleanNo")}</span>
    </span>
  );
}

function TextControl({ param, onChange, ...props }: ControlProps) {
  const { type, control, flag, name } = param;
  const input = {
    ...props,
    className: styles.input,
    placeholder: flag ?? name,
    onChange: (event: { target: { value: string } }) => onChange(event.target.value),
  };
  if (control === "textarea") return <textarea {...input} rows={3} />;
  return <input {...input} type={type === "number" ? "number" : "text"} step="any" />;
}
