import { useEffect, useLayoutEffect } from "react";
import { focusWithoutScrolling, isFocusFree, OVERLAYS } from "../kit/focus/index.ts";

/** The name of what had the focus last. The page is drawn anew each time. */
let place: string | undefined;

/** Whoever comes back goes on where they left, such as at the card of the project that they have opened. */
export function useHomeFocus(): void {
  useLayoutEffect(() => {
    document.addEventListener("focusin", notePlace);
    return () => document.removeEventListener("focusin", notePlace);
  }, []);
  useEffect(() => {
    // The cards are drawn when the room for them is known.
    const frame = requestAnimationFrame(() => {
      if (!isFocusFree()) return;
      const buttons = [...document.querySelectorAll("button")];
      focusWithoutScrolling(buttons.find((button) => readName(button) === place));
    });
    return () => cancelAnimationFrame(frame);
  }, []);
}

function notePlace({ target }: FocusEvent): void {
  if (target instanceof HTMLElement && !target.closest(OVERLAYS))
    place = readName(target) || undefined;
}

function readName(element: Element): string {
  return element.ariaLabel || element.textContent;
}
