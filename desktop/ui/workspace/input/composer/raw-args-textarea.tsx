/*
 * A controlled text box for the arguments of a run: each edit goes up through onChange and comes
 * back as value. useKeptCaret watches that value and sets the caret again when it comes back
 * different from what was typed.
 */
import type { KeyboardEvent, Ref } from "react";
import { isEnter } from "../../../kit/focus/index.ts";
import { ComposerText } from "../../../kit/sheets/index.ts";
import { joinClassNames } from "../../../kit/theme/index.ts";
import styles from "./composer.module.css";
import { useKeptCaret } from "./use-kept-caret.ts";

interface RawArgsTextareaProps {
  id?: string;
  value: string;
  onChange(text: string): void;
  onSubmit?(): void;
  placeholder?: string;
  ariaLabel?: string;
  disabled?: boolean;
  className?: string;
  textareaRef?: Ref<HTMLTextAreaElement>;
}

/** The arguments of a run as they would stand in a terminal. Enter submits, with Shift it begins a new line. */
export function RawArgsTextarea(props: RawArgsTextareaProps) {
  const { onChange, onSubmit, ariaLabel, className, textareaRef, ...attributes } = props;
  const noteCaret = useKeptCaret(props.value);

  function submitOnEnter(event: KeyboardEvent): void {
    if (!isEnter(event)) return;
    // Without this the browser would also put a line break into the text. It is held back even
    // where no onSubmit is given.
    event.preventDefault();
    onSubmit?.();
  }

  return (
    <ComposerText
      {...attributes}
      ref={textareaRef}
      aria-label={ariaLabel}
      spellCheck={false}
      className={joinClassNames(styles.arguments, className)}
      onSelect={noteCaret}
      onChange={(event) => {
        // Noted before the change goes up, so that the caret's place in the typed text is known
        // when the new value arrives.
        noteCaret(event);
        onChange(event.target.value);
      }}
      onKeyDown={submitOnEnter}
    />
  );
}
