import { useLayoutEffect, useRef } from "react";
import { focusWithoutScrolling } from "./focusable.ts";
import type { ElementRef } from "./initial-and-return-focus.ts";
import { isFocusFree, readFocused } from "./last-focused.ts";

/**
 * A control that is disabled while something works loses the focus. It gets it back, unless something else has
 * it; where the control stays disabled or is gone, the first of the others that can takes its place.
 */
export function useFocusAfterWork(isBusy: boolean, ...others: ElementRef[]): void {
  const before = useRef<Element | null>(null);
  const places = useRef(others);
  useLayoutEffect(() => {
    if (isBusy) {
      before.current = readFocused();
      return;
    }
    if (before.current && (isFocusFree() || document.activeElement?.matches(":disabled"))) {
      focusWithoutScrolling(before.current, ...places.current.map((ref) => ref.current));
    }
    before.current = null;
  }, [isBusy]);
}

/** The same for one control that is disabled from time to time: others are left alone. */
export function useOwnFocusAfterWork(control: ElementRef, isDisabled: boolean | undefined): void {
  const hadFocus = useRef(false);
  useLayoutEffect(() => {
    if (!isDisabled && hadFocus.current && isFocusFree()) {
      focusWithoutScrolling(control.current);
    }
    hadFocus.current = isDisabled === true && readFocused() === control.current;
  }, [control, isDisabled]);
}
