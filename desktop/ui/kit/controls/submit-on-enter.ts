import type { KeyboardEvent } from "react";

/** For a text that is sent with Enter. With Shift it begins a new line, and an input method keeps its Enter. */
export function submitOnEnter(event: KeyboardEvent<HTMLTextAreaElement>): void {
  if (event.key !== "Enter" || event.shiftKey || event.nativeEvent.isComposing) return;
  event.preventDefault();
  event.currentTarget.form?.requestSubmit();
}
