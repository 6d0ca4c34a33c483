import type { KeyboardEvent } from "react";
import { isEnter } from "../../../kit/focus/index.ts";

const LINES_OF_TEXT = ["text", "number", "search", "email", "url", "tel"];

/** Enter sends what stands in a line; a box of several lines needs Ctrl or Command with it. */
export function shouldSubmitParamsFormOnEnter(event: KeyboardEvent): boolean {
  const { altKey, ctrlKey, metaKey, target } = event;
  if (!isEnter(event) || altKey) return false;
  const hasCommand = ctrlKey || metaKey;
  if (target instanceof HTMLTextAreaElement) return hasCommand;
  return target instanceof HTMLInputElement && LINES_OF_TEXT.includes(target.type) && !hasCommand;
}

/** Presses the button that sends the form, as the browser does at Enter, unless it is disabled. */
export function submitFormAround(element: Element): void {
  element.closest("form")?.querySelector<HTMLElement>("[type=submit]")?.click();
}
