import { ChevronDown, ChevronUp, Search, X } from "lucide-react";
import {
  useLayoutEffect,
  useRef,
  useState,
  type ComponentProps,
  type InputEvent,
  type KeyboardEvent,
  type ReactNode,
} from "react";
import { useTranslation } from "react-i18next";
import { isComposing } from "../focus/index.ts";
import { joinClassNames } from "../theme/index.ts";
import { useFieldAttributes } from "./field.tsx";
import { addToNumber, formatNumberValue, readNumbers } from "./numbers.ts";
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
    // Only what comes from elsewhere.
    if (area.current!.value !== value) replaceText(area.current!, value);
  }, [value]);
  return (
    <TextArea {...attributes} ref={area} onChange={(event) => onValueChange(event.target.value)} />
  );
}

/** The caret stays behind the text that stood before it; in an empty one it goes to the end. */
function replaceText(area: HTMLTextAreaElement, value: string): void {
  const { value: before, selectionStart, selectionEnd } = area;
  area.value = value;
  if (!before) return;
  const isNewAbove = !area.value.startsWith(before.slice(0, selectionStart));
  const shift = isNewAbove ? area.value.length - before.length : 0;
  area.setSelectionRange(selectionStart + shift, selectionEnd + shift);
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

interface NumberInputProps extends Omit<
  ComponentProps<"input">,
  "ref" | "min" | "max" | "onChange"
> {
  value: string;
  min?: number;
  max?: number;
  /** Hears the number in what is typed, and the empty text where there is none. What can't be read is invalid, too. */
  onValueChange(value: string, isReadable: boolean): void;
}

/** A number, written as its reader is used to. Buttons and arrow keys raise and lower it by 1. */
export function NumberInput(props: NumberInputProps) {
  const { value, min, max, onValueChange, onInput, className, ...attributes } = props;
  const { t } = useTranslation("common");
  const input = useRef<HTMLInputElement>(null);
  /** What the user has written, and the value that the caller has made of it. It stays until there is another one. */
  const [typed, setTyped] = useState<{ text: string; value?: string }>();
  if (typed && typed.value === undefined) setTyped({ ...typed, value });
  else if (typed && typed.value !== value) setTyped(undefined);
  useLayoutEffect(() => {
    if (!typed) input.current!.setCustomValidity("");
  }, [typed]);

  /** What keeps the text from being one number; nothing for an empty one. */
  function findIssue(text: string, [number, other]: string[]): string {
    if (other === undefined) {
      return number === undefined && text.trim() !== "" ? t("numberFormatInvalid") : "";
    }
    const [first, second] = [number, other].map((one) => formatNumberValue(String(Number(one))));
    return t("numberIsUnclear", { first, second });
  }

  function read(event: InputEvent<HTMLInputElement>): void {
    const { currentTarget } = event;
    const text = currentTarget.value;
    const numbers = readNumbers(text);
    const issue = findIssue(text, numbers);
    currentTarget.setCustomValidity(issue);
    onInput?.(event);
    setTyped({ text });
    onValueChange(issue ? "" : (numbers[0] ?? ""), !issue);
  }

  /** The user could have typed it: whoever watches the input hears of it. */
  function add(difference: number): void {
    const field = input.current!;
    const [number = "0"] = readNumbers(field.value);
    const next = addToNumber(number, difference);
    const isBeyond =
      difference > 0 ? Number(next) > (max ?? Infinity) : Number(next) < (min ?? -Infinity);
    if (isBeyond) return;
    field.value = formatNumberValue(next);
    field.dispatchEvent(new Event("input", { bubbles: true }));
  }

  function addWithKey(event: KeyboardEvent): void {
    const difference = { ArrowUp: 1, ArrowDown: -1 }[event.key];
    if (difference === undefined || isComposing(event.nativeEvent)) return;
    event.preventDefault();
    add(difference);
  }

  const number = Number.parseFloat(value);
  // Whoever uses the keyboard has the arrow keys for it.
  const button = { type: "button", tabIndex: -1, disabled: props.disabled } as const;
  return (
    <div className={joinClassNames(styles.box, className)}>
      <Input
        role="spinbutton"
        aria-valuenow={Number.isNaN(number) ? undefined : number}
        aria-valuemin={min}
        aria-valuemax={max}
        {...attributes}
        ref={input}
        type="text"
        inputMode="decimal"
        value={typed?.text ?? formatNumberValue(value)}
        onInput={read}
        onKeyDown={addWithKey}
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
