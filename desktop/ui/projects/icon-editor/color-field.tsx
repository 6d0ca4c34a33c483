/*
 * Offers one colour value through two inputs, a native picker and a text box. Both report to the
 * same `onChange`, and the parent's `value` feeds both, so a change in one shows in the other. The
 * text box shows what was typed, while the picker gets the normalized colour or the fallback.
 */
import { normalizeProjectCardIconColor } from "@orvanta/shared/project-card";
import { useTranslation } from "react-i18next";
import { Field, Input } from "../../kit/controls/index.ts";
import styles from "./icon-editor.module.css";

interface ProjectIconColorFieldProps {
  label: string;
  /** As it was typed. */
  value: string;
  /** Where the picker begins while the text is no colour. */
  fallbackColor: string;
  disabled?: boolean;
  /**
   * Gets the text unchecked, half-typed colours included, so the caller must normalize it before
   * relying on it.
   */
  onChange(value: string): void;
}

/** A colour that is picked or typed. */
export function ProjectIconColorField(props: ProjectIconColorFieldProps) {
  const { label, value, fallbackColor, disabled, onChange } = props;
  const { t } = useTranslation("desktop");
  // Undefined while the text is no colour. A native picker can't show such text and would turn
  // black, hence the fallback there; both inputs are then marked invalid.
  const color = normalizeProjectCardIconColor(value);
  const isInvalid = color === undefined;
  return (
    <Field label={label}>
      <div className={styles.color}>
        <input
          type="color"
          aria-label={t("colorPicker", { label })}
          aria-invalid={isInvalid}
          value={color ?? fallbackColor}
          disabled={disabled}
          onChange={(event) => onChange(event.target.value)}
        />
        <Input
          aria-invalid={isInvalid}
          spellCheck={false}
          placeholder={fallbackColor}
          value={value}
          disabled={disabled}
          onChange={(event) => onChange(event.target.value)}
        />
      </div>
    </Field>
  );
}
