import type { WorkflowParamOption } from "@orvanta/shared/workflow-params";
import { Check } from "lucide-react";
import { useRef, type KeyboardEvent } from "react";
import { useTranslation } from "react-i18next";
import { findNextPlace, type ElementRef } from "../../../kit/focus/index.ts";
import { Popover } from "../../../kit/overlays/index.ts";
import { placeOptionList } from "./place-option-list.ts";
import styles from "./quick-params.module.css";

interface OptionListProps {
  anchorRef: ElementRef;
  label: string;
  options: WorkflowParamOption[];
  isDisabled(value: string): boolean;
  isMulti: boolean;
  chosen: string[];
  onChoose(value: string): void;
  onClose(): void;
}

export function OptionList(props: OptionListProps) {
  const { label, options, isDisabled, isMulti, chosen, onChoose } = props;
  const { t } = useTranslation("common");
  const enabled = options.filter(({ value }) => !isDisabled(value)).map(({ value }) => value);
  const firstFocused = (isMulti && chosen.find((value) => enabled.includes(value))) || enabled[0];
  const initialFocus = useRef<HTMLButtonElement>(null);

  function walk(event: KeyboardEvent<HTMLElement>): void {
    const entries = [...event.currentTarget.querySelectorAll<HTMLElement>("[role=option]:enabled")];
    const place = entries.findIndex((entry) => entry === document.activeElement);
    const next = findNextPlace(event.key, place, entries.length);
    if (next === undefined || entries.length === 0) return;
    event.preventDefault();
    entries[next]!.focus();
  }

  return (
    <Popover
      role="listbox"
      aria-multiselectable={isMulti || undefined}
      ariaLabel={label}
      anchorRef={props.anchorRef}
      place={placeOptionList}
      initialFocusRef={initialFocus}
      className={styles.options}
      onClose={props.onClose}
      onKeyDown={walk}
    >
      {options.length === 0 && (
        <p role="status" className={styles.note}>
          {t("noOptionsAvailable")}
        </p>
      )}
      {options.map(({ value, label: text, description }) => (
        <button
          key={value}
          ref={value === firstFocused ? initialFocus : undefined}
          type="button"
          role="option"
          tabIndex={-1}
          aria-selected={chosen.includes(value)}
          disabled={isDisabled(value)}
          className={styles.option}
          onClick={() => onChoose(value)}
        >
          <Check />
          <span>
            <strong>{text || value}</strong>
            {description && <small>{description}</small>}
          </span>
        </button>
      ))}
    </Popover>
  );
}
