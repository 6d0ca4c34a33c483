import type { WorkflowParamDefinition } from "@orvanta/shared/workflow-params";
import { useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import {
  DesktopSwitch,
  Field,
  Input,
  NumberInput,
  TextArea,
  useFieldAttributes,
} from "../../../kit/controls/index.ts";
import { isDateParamControl } from "../../../model/params/index.ts";
import { DateParamControl } from "./dates/index.ts";
import { FileControl, ImageControl } from "./file-controls.tsx";
import { CheckboxOptions, RadioOptions, SelectOptions } from "./option-controls.tsx";
import {
  countColumns,
  formatParamFlags,
  readParamPlaceholder,
  resolveParamControl,
} from "./param-control.ts";
import type { ParamIssues } from "./param-issues.ts";
import type { FileActions } from "./use-file-actions.ts";
import { useUnreadable, type UnreadableWatch } from "./use-unreadable.ts";
import styles from "./params-form.module.css";

/** What every control gets. Its label and what is wrong with its value stand around it. */
export interface ControlProps {
  param: WorkflowParamDefinition;
  value: string;
  disabled?: boolean;
  /** "settings" is for dialogs that set something up. */
  variant?: "default" | "settings";
  onChange(value: string): void;
}

interface ParamFieldProps extends ControlProps {
  /** Of its control, unique in the page. */
  id: string;
  /** Of the whole form. */
  issues?: ParamIssues;
  files: FileActions;
}

export function ParamField(props: ParamFieldProps) {
  const { id, issues, files, ...shown } = props;
  const { param, value, disabled, onChange } = shown;
  const { t } = useTranslation("common");
  const control = resolveParamControl(param, value);
  const { isTold, reason, watch } = useUnreadable((issues?.tries ?? 0) > 0, (isUnreadable) =>
    issues?.noteUnreadable(param.name, isUnreadable),
  );
  const unreadable = reason || t("timeFormatInvalid");
  const issue = isTold ? unreadable : issues?.texts.get(param.name);
  const label = param.label?.trim() || param.name;
  const description = param.description?.trim();
  const isDate = isDateParamControl(control);
  return (
    <Field
      id={id}
      className={styles.field}
      label={label}
      title={description}
      isRequired={param.required}
      // A click on the label of a group would choose its first option.
      isGroup={control === "radio" || control === "checkboxes"}
      note={description}
      // Days and times say themselves what is wrong with them, and show it.
      issue={isDate ? undefined : issue}
    >
      {isDate ? (
        <DateParamControl
          id={id}
          control={control}
          label={label}
          value={value}
          required={param.required}
          disabled={disabled}
          unreadable={isTold ? unreadable : undefined}
          watch={watch}
          // In a form without issues nothing else tells it.
          showValidationErrors={!issues || issue !== undefined}
          onChange={onChange}
        />
      ) : (
        renderControl(control, shown, files, watch)
      )}
    </Field>
  );
}

function renderControl(
  control: ReturnType<typeof resolveParamControl>,
  props: ControlProps,
  files: FileActions,
  watch: UnreadableWatch,
): ReactNode {
  switch (control) {
    case "switch":
      return <SwitchControl {...props} />;
    case "no-options":
      return <NoOptions />;
    case "checkboxes":
      return <CheckboxOptions {...props} />;
    case "radio":
      return <RadioOptions {...props} />;
    case "select":
      return <SelectOptions {...props} />;
    case "images":
      return <ImageControl {...props} files={files} />;
    case "file":
      return <FileControl {...props} files={files} />;
    case "number":
      return <NumberControl {...props} watch={watch} />;
    default:
      return <TextControl {...props} control={control} />;
  }
}

function NoOptions() {
  const { t } = useTranslation("common");
  return (
    <p className={styles.note} role="status">
      {t("noOptions")}
    </p>
  );
}

function SwitchControl({ param, value, disabled, onChange }: ControlProps) {
  const { t } = useTranslation("common");
  const { id } = useFieldAttributes();
  const isOn = value === "true";
  return (
    <span className={styles.switch}>
      <DesktopSwitch
        checked={isOn}
        disabled={disabled}
        onCheckedChange={(next) => onChange(String(next))}
      />
      <label htmlFor={id}>{isOn ? t("booleanYes") : t("booleanNo")}</label>
      <small>{formatParamFlags(param) || param.name}</small>
    </span>
  );
}

/** Emptied, it keeps its default. That is shown again once the user has gone on: they may be about to type. */
function NumberControl(props: ControlProps & { watch: UnreadableWatch }) {
  const { param, value, disabled, watch, onChange } = props;
  const shown = { before: value, value, isEmptied: false };
  /** What can't be read leaves the value as it was before the user wrote: some forms store each change. */
  const [written, setWritten] = useState(shown);
  if (written.value !== value) setWritten(shown);
  return (
    <NumberInput
      {...watch}
      value={written.isEmptied ? "" : value}
      disabled={disabled}
      placeholder={readParamPlaceholder(param)}
      className={styles.text}
      onValueChange={(text, isReadable) => {
        const { before } = written;
        const next = text || (isReadable ? (param.defaultValue ?? "") : before);
        setWritten({ before, value: next, isEmptied: text === "" });
        onChange(next);
      }}
      onBlur={(event) => {
        watch.onBlur(event);
        if (event.target.validity.valid) setWritten(shown);
      }}
    />
  );
}

function TextControl(props: ControlProps & { control: string }) {
  const { param, control, value, disabled, onChange } = props;
  // What the field comes with: nothing moves while somebody types.
  const [columns] = useState(countColumns(value));
  const input = {
    "data-columns": columns,
    value,
    disabled,
    placeholder: readParamPlaceholder(param),
    className: styles.text,
    onChange: (event: { target: { value: string } }) => onChange(event.target.value),
  };
  return control === "textarea" ? <TextArea {...input} /> : <Input {...input} type="text" />;
}
