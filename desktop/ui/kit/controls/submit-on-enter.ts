import type { KeyboardEvent } from "react";
import { isComposing } from "../focus/index.ts";

/** For a text that is sent with Enter. With Shift it begins a new line, and an input method keeps its Enter. */
export function submitOnEnter(event: KeyboardEvent<HTMLTextAreaElement>): void {
  if (event.key !== "Enter" || event.shiftKey || isComposing(event.nativeEvent)) return;
  event.preventDefault();
  event.currentTarget.form?.requestSubmit();
}
