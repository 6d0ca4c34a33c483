import { useLayoutEffect, useRef } from "react";
import { focusWithoutScrolling } from "./focusable.ts";

/** A control that is disabled while something works loses the focus. It gets it back, unless something else has it. */
export function useFocusAfterWork(isBusy: boolean): void {
  const before = useRef<Element | null>(null);
  useLayoutEffect(() => {
    if (isBusy) {
      before.current = document.activeElement;
      return;
    }
    const focused = document.activeElement;
    if (!focused || focused === document.body) focusWithoutScrolling(before.current);
    before.current = null;
  }, [isBusy]);
}
