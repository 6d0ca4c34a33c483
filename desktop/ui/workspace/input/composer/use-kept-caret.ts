import { useLayoutEffect, useRef, type SyntheticEvent } from "react";

/**
 * The project's own code can rewrite a text while somebody types it, and the browser would move the caret to
 * its end. It stays where they write. Answers what the text box tells of every change of text or caret.
 */
export function useKeptCaret(value: string): (event: SyntheticEvent<HTMLTextAreaElement>) => void {
  const typed = useRef<{ box: HTMLTextAreaElement; before: string; after: string }>(undefined);
  useLayoutEffect(() => {
    if (!typed.current) return;
    const { box, before, after } = typed.current;
    if (before + after === value || document.activeElement !== box) return;
    // Behind a blank a new word begins: what was put in there stands before it.
    const isKept = value.startsWith(before) && !(/\s$/.test(before) && value.endsWith(after));
    const caret = isKept ? before.length : Math.max(0, value.length - after.length);
    box.setSelectionRange(caret, caret);
  }, [value]);
  return ({ currentTarget: box }) => {
    const { value: text, selectionEnd } = box;
    typed.current = { box, before: text.slice(0, selectionEnd), after: text.slice(selectionEnd) };
  };
}
