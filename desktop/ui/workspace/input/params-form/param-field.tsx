import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import {
  Checkbox,
  Field,
  Input,
  NumberInput,
  TextArea,
  useFieldAttributes,
} from "../../../kit/controls/index.ts";
import { isDateParamControl } from "../../../model/params/index.ts";
import { DateControl } from "./date-control.tsx";
import { FileControl, type UploadFiles } from "./file-control.tsx";
import { resolveOptionControl } from "./option-control.ts";
import { CheckboxOptions, RadioOptions, SelectOptions } from "./option-controls.tsx";
import styles from "./params-form.module.css";

/** What every control gets. Its label, description and message stand around it. */
export interface ControlProps {
  param: WorkflowParamDefinition;
  value: string;
  disabled?: boolean;
  onChange(value: string): void;
}

interface ParamFieldProps extends ControlProps {
  issue?: string;
  onUploadFiles?: UploadFiles;
}

export function ParamField({ issue, onUploadFiles, ...control }: ParamFieldProps) {
  const { label, name, description, required, type } = control.param;
  const choice = type === "boolean" ? undefined : resolveOptionControl(control.param);
  return (
    <Field
      className={styles.field}
      label={label?.trim() || name}
      isRequired={required}
      // A click on the label of a group would choose its first option.
      isGroup={choice === "radio" || choice === "checkboxes"}
      note={description}
      issue={issue}
    >
      {renderControl(control, choice, onUploadFiles)}
    </Field>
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
  return <p className={styles.note}>{t("noOptions")}</p>;
}

function BooleanControl({ value, disabled, onChange }: ControlProps) {
  const { t } = useTranslation("common");
  const isOn = value === "true";
  return (
    <Checkbox
      {...useFieldAttributes()}
      disabled={disabled}
      checked={isOn}
      onChange={(event) => onChange(String(event.target.checked))}
    >
      <span aria-hidden>{isOn ? t("booleanYes") : t("booleanNo")}</span>
    </Checkbox>
  );
}

function TextControl({ param, value, disabled, onChange }: ControlProps) {
  const { type, control, flag, name } = param;
  const input = {
    value,
    disabled,
    placeholder: flag ?? name,
    onChange: (event: { target: { value: string } }) => onChange(event.target.value),
  };
  if (control === "textarea") return <TextArea {...input} />;
  return type === "number" ? <NumberInput {...input} step="any" /> : <Input {...input} />;
}
