import { ChevronDown, ChevronUp, Search, X } from "lucide-react";
import { useLayoutEffect, useRef, type ComponentProps, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { joinClassNames } from "../theme/index.ts";
import { useFieldAttributes } from "./field.tsx";
import styles from "./text-input.module.css";

export function Input(props: ComponentProps<"input">) {
  return (
    <input
      data-slot="desktop-input"
      {...useFieldAttributes()}
      {...props}
      className={joinClassNames(styles.input, props.className)}
    />
  );
}

/** Grows with its text. */
export function TextArea(props: ComponentProps<"textarea">) {
  return (
    <textarea
      rows={2}
      {...useFieldAttributes()}
      {...props}
      className={joinClassNames(styles.input, props.className)}
    />
  );
}

interface LongTextAreaProps extends Omit<ComponentProps<"textarea">, "ref" | "onChange"> {
  value: string;
  onValueChange(value: string): void;
}

/** For a text of any length: React would write a copy of the whole into the page with every key. */
export function LongTextArea({ value, onValueChange, ...attributes }: LongTextAreaProps) {
  const area = useRef<HTMLTextAreaElement>(null);
  useLayoutEffect(() => {
    // Only what comes from elsewhere: it takes the caret to the end.
    if (area.current!.value !== value) area.current!.value = value;
  }, [value]);
  return (
    <TextArea {...attributes} ref={area} onChange={(event) => onValueChange(event.target.value)} />
  );
}

interface SearchFieldProps extends ComponentProps<"input"> {
  /** The key that leads here. */
  hint?: ReactNode;
  /** Called by a button that stands in the field while it holds text. */
  onClear?(): void;
  /** What that button does, for whoever can't see where it stands. */
  clearLabel?: string;
}

export function SearchField(props: SearchFieldProps) {
  const { hint, onClear, clearLabel, className, ...attributes } = props;
  const { t } = useTranslation("common");
  const box = useRef<HTMLDivElement>(null);
  return (
    <div
      ref={box}
      data-slot="desktop-search-field"
      className={joinClassNames(styles.box, className)}
    >
      <Input data-slot="desktop-search-field-input" {...attributes} />
      <Search />
      {hint && <kbd data-slot="desktop-search-field-hint">{hint}</kbd>}
      {onClear && attributes.value && (
        <button
          type="button"
          className={styles.clear}
          title={t("clearSearch")}
          aria-label={clearLabel ?? t("clearSearch")}
          onClick={() => {
            onClear();
            box.current!.querySelector("input")!.focus();
          }}
        >
          <X />
        </button>
      )}
    </div>
  );
}

interface NumberInputProps extends Omit<ComponentProps<"input">, "onChange"> {
  /** As it was typed, whether or not it is a number. */
  value: string;
  onValueChange(value: string): void;
}

/** A number, with buttons that raise and lower it by 1. */
export function NumberInput(props: NumberInputProps) {
  const { value, onValueChange, className, ...attributes } = props;
  const { t } = useTranslation("common");

  function add(difference: number): void {
    const number = Number(value);
    onValueChange(String((Number.isFinite(number) ? number : 0) + difference));
  }

  // Whoever uses the keyboard has the arrow keys for it.
  const button = { type: "button", tabIndex: -1, disabled: props.disabled } as const;
  return (
    <div className={joinClassNames(styles.box, className)}>
      <Input
        {...attributes}
        type="number"
        step="any"
        value={value}
        onChange={(event) => onValueChange(event.target.value)}
        // With the focus the wheel would change the number, and not scroll.
        onWheel={(event) => event.currentTarget.blur()}
      />
      <span className={styles.steps}>
        <button {...button} title={t("increaseValue")} onClick={() => add(1)}>
          <ChevronUp />
        </button>
        <button {...button} title={t("decreaseValue")} onClick={() => add(-1)}>
          <ChevronDown />
        </button>
      </span>
    </div>
  );
}
