/*
 * Edits one system variable, with a list when the field has options and a text input otherwise.
 * The value is held by the caller, and each change goes straight back to it as a string.
 */
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { Input, Select } from "../../kit/controls/index.ts";
import { Badge } from "../../kit/states/index.ts";
import type { SystemField } from "./environment-form.ts";
import styles from "./project-env-dialog.module.css";

interface SystemFieldEditorProps {
  field: SystemField;
  value: string;
  disabled: boolean;
  onChange(value: string): void;
}

export function SystemFieldEditor({ field, value, disabled, onChange }: SystemFieldEditorProps) {
  const { t } = useTranslation("desktop");
  // Ties the label and the description to the control, and differs for each field on the page.
  const id = useId();
  // Missing options count as an empty list, so both lead to the text input.
  const { key, required, description, options = [], sensitive, exampleValue, placeholder } = field;
  // Shared by both kinds of control, so that they behave alike.
  const control = {
    id,
    value,
    disabled,
    required,
    "aria-describedby": description && `${id}-description`,
  };
  // Choosing the default in the list stores an empty string. The example below appears for blank
  // values too: "  " trims to nothing and shows it.
  return (
    <div className={styles.field}>
      <label htmlFor={id}>
        <code>{key}</code>
        {required && <Badge variant="warning">{t("required")}</Badge>}
      </label>
      {description && <p id={`${id}-description`}>{description}</p>}
      {options.length > 0 ? (
        <Select {...control} onChange={(event) => onChange(event.target.value)}>
          <option value="">{t("useDefaultValue")}</option>
          {options.map((option) => (
            <option key={option.value} value={option.value}>
              {option.label}
            </option>
          ))}
        </Select>
      ) : (
        <Input
          {...control}
          type={sensitive ? "password" : "text"}
          placeholder={exampleValue ?? placeholder}
          onChange={(event) => onChange(event.target.value)}
        />
      )}
      {exampleValue && value.trim() === "" && (
        <small>
          {t("defaultExample")}
          <code>{exampleValue}</code>
        </small>
      )}
    </div>
  );
}
