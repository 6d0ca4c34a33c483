/*
 * Draws the input for one date parameter: a browser time field for "time", a button with a
 * calendar for the other kinds, and beneath it what is wrong with the value. The value lives with
 * the caller: both inputs and the clear button report through onChange, and the new text comes
 * back as a prop. One error text drives the invalid marks and the message together.
 */
import { X } from "lucide-react";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton, useFieldAttributes } from "../../../../kit/controls/index.ts";
import {
  validateDateParamValue,
  type DateParamControl as DateParamKind,
} from "../../../../model/params/index.ts";
import { DatePopoverButton } from "./date-popover-button.tsx";
import { useTextAfterPress, type UnreadableWatch } from "../use-unreadable.ts";
import { TimeInput } from "./time-input.tsx";
import styles from "./dates.module.css";

interface DateParamControlProps {
  id: string;
  control: DateParamKind;
  label: string;
  value: string;
  required?: boolean;
  disabled?: boolean;
  showValidationErrors: boolean;
  /** What to say while the browser holds a time that it can't read. */
  unreadable?: string;
  /** Finds that out. */
  watch: UnreadableWatch;
  /** Hears only what is complete, and the empty text for no value. */
  onChange(value: string): void;
}

export function DateParamControl(props: DateParamControlProps) {
  const { id, control, label, value, required, disabled, onChange } = props;
  const { t } = useTranslation("common");
  const line = useRef<HTMLDivElement>(null);
  // The check sees only value, not what the browser holds, so the unreadable text goes first.
  // Without one, value is checked only when the caller asks for errors.
  const error = useTextAfterPress(
    props.unreadable ??
      (props.showValidationErrors ? validateDateParamValue(control, value, required) : undefined),
  );
  const { "aria-describedby": note } = useFieldAttributes();
  // Shared by both inputs. For id "start", a note and an error give a description like "note-id
  // start-error"; with neither, the empty text becomes undefined and the attribute is left out.
  const field = {
    id,
    disabled,
    "aria-invalid": error !== undefined,
    "aria-describedby": [note, error && `${id}-error`].filter(Boolean).join(" ") || undefined,
  };

  // The focus goes to the first input or button in the line. That is the field itself, as the
  // clear button stands after it.
  function clear(): void {
    onChange("");
    // The button goes away with the value.
    line.current?.querySelector<HTMLElement>("input, button")?.focus();
  }

  return (
    <div className={styles.control} data-slot={control} data-invalid={error ? true : undefined}>
      <div ref={line} className={styles.line}>
        {control === "time" ? (
          <TimeInput
            {...field}
            {...props.watch}
            required={required}
            value={validateDateParamValue("time", value) === undefined ? value : ""}
            onValueChange={onChange}
          />
        ) : (
          <DatePopoverButton
            {...field}
            control={control}
            label={label}
            value={value}
            onChange={onChange}
          />
        )}
        {!required && value !== "" && (
          <DesktopIconButton title={t("clearValue", { label })} disabled={disabled} onClick={clear}>
            <X />
          </DesktopIconButton>
        )}
      </div>
      {error && (
        <p id={`${id}-error`} role="alert" className={styles.error}>
          {error} {value && <code>{value}</code>}
        </p>
      )}
    </div>
  );
}
