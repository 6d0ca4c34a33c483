import { useRef } from "react";
import { focusWithoutScrolling } from "./focusable.ts";
import { useInitialAndReturnFocus, type ElementRef } from "./initial-and-return-focus.ts";
import { useOverlayEvents } from "./overlay-events.ts";
import { findOverlayTabExitTarget } from "./tab-exit.ts";

export interface OverlayFocusOptions {
  containerRef: ElementRef;
  /** Asks the caller to close it. */
  onClose(): void;
  /** Called in its place at Escape, where that takes something back. */
  onEscape?(): void;
  /** What opened the overlay. */
  returnFocusRef?: ElementRef;
  /** Whether a press on what opened it is left to that, which closes it as well; so unless told otherwise. */
  hasOpener?: boolean;
  /** Absent where a press beside it changes nothing. */
  onPressOutside?(): void;
}

interface OverlayKeys {
  initialFocusRef?: ElementRef;
  readElements(container: HTMLElement): HTMLElement[];
  /** Every key but Escape. `leave` closes the overlay and goes on, as Tab does, from what opened it. */
  onKey(event: KeyboardEvent, container: HTMLElement, leave: () => void): void;
}

/** What the keyboard does in every overlay: it comes in, Escape closes, and it goes back. */
export function useOverlayFocus(options: OverlayFocusOptions, keys: OverlayKeys): void {
  const { containerRef, onClose, onEscape = onClose, onPressOutside } = options;
  const { returnFocusRef, hasOpener = true } = options;
  const { initialFocusRef, readElements } = keys;
  const restoreFocusRef = useRef(true);

  function leave(event: KeyboardEvent, container: HTMLElement): void {
    const anchor = returnFocusRef?.current;
    const target = findOverlayTabExitTarget({ anchor, container, backwards: event.shiftKey });
    consume(event);
    restoreFocusRef.current = false;
    onClose();
    focusWithoutScrolling(target, anchor);
  }

  useOverlayEvents({
    containerRef,
    openerRef: hasOpener ? returnFocusRef : undefined,
    onPressOutside,
    onKey(event, container) {
      if (event.key !== "Escape") {
        keys.onKey(event, container, () => leave(event, container));
        return;
      }
      consume(event);
      onEscape();
    },
  });
  useInitialAndReturnFocus({
    containerRef,
    initialFocusRef,
    readElements,
    returnFocusRef,
    restoreFocusRef,
  });
}

export function consume(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
