import type { KeyboardEvent, ReactNode } from "react";
import { findNextPlace } from "../focus/index.ts";
import { joinClassNames } from "../theme/index.ts";
import styles from "./segmented.module.css";

interface SegmentedOption<Value extends string> {
  value: Value;
  label: string;
  /** The tooltip, where the label alone does not say enough. */
  title?: string;
  icon?: ReactNode;
}

interface SegmentedControlProps<Value extends string> {
  value: Value;
  options: readonly SegmentedOption<NoInfer<Value>>[];
  onValueChange(value: NoInfer<Value>): void;
  ariaLabel: string;
  /** The id of the panel in which each option shows its own content. */
  controls?: string;
  size?: "sm" | "md";
  disabled?: boolean;
  className?: string;
}

/** The options stand side by side, so these do what up and down do. */
const SIDEWAYS_KEYS: Record<string, string> = { ArrowLeft: "ArrowUp", ArrowRight: "ArrowDown" };

/** One of a few, side by side. */
export function SegmentedControl<Value extends string>(props: SegmentedControlProps<Value>) {
  const { value, options, onValueChange, disabled = false } = props;

  /** The list has one tab stop; arrow keys choose at once. */
  function moveWithKeys(event: KeyboardEvent, place: number): void {
    const key = SIDEWAYS_KEYS[event.key] ?? event.key;
    const target = findNextPlace(key, place, options.length);
    if (target === undefined) return;
    event.preventDefault();
    (event.currentTarget.parentElement!.children[target] as HTMLElement).focus();
    onValueChange(options[target]!.value);
  }

  return (
    <div
      role="tablist"
      aria-label={props.ariaLabel}
      data-slot="desktop-segmented-control"
      data-size={props.size}
      className={joinClassNames(styles.segmented, props.className)}
    >
      {options.map((option, place) => {
        const isSelected = option.value === value;
        return (
          <button
            key={option.value}
            type="button"
            role="tab"
            aria-selected={isSelected}
            aria-controls={props.controls}
            data-state={isSelected ? "active" : "inactive"}
            disabled={disabled}
            title={option.title ?? option.label}
            tabIndex={isSelected ? 0 : -1}
            onClick={() => onValueChange(option.value)}
            onKeyDown={(event) => moveWithKeys(event, place)}
          >
            {option.icon}
            {option.label}
          </button>
        );
      })}
    </div>
  );
}

interface InlineToggleProps {
  value: "form" | "raw";
  onChange(value: "form" | "raw"): void;
  left: string;
  right: string;
}

/** How values are entered: in fields, or as the text that the program receives. */
export function InlineToggle({ value, onChange, left, right }: InlineToggleProps) {
  return (
    <span data-slot="rwi-toggle" data-size="sm" className={styles.segmented}>
      <button type="button" aria-pressed={value === "form"} onClick={() => onChange("form")}>
        {left}
      </button>
      <button type="button" aria-pressed={value === "raw"} onClick={() => onChange("raw")}>
        {right}
      </button>
    </span>
  );
}
