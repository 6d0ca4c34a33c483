import type { KeyboardEvent } from "react";
import { isEnter } from "../focus/index.ts";

/** For a text that is sent with Enter. With Shift it begins a new line, and an input method keeps its Enter. */
export function submitOnEnter(event: KeyboardEvent<HTMLTextAreaElement>): void {
  if (!isEnter(event)) return;
  event.preventDefault();
  event.currentTarget.form?.requestSubmit();
}
