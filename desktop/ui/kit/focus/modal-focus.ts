import { focusWithoutScrolling, readTabStops } from "./focusable.ts";
import type { ElementRef } from "./initial-and-return-focus.ts";
import { consume, useOverlayFocus, type OverlayFocusOptions } from "./overlay-focus.ts";

interface ModalFocusOptions extends OverlayFocusOptions {
  initialFocusRef?: ElementRef;
  /** A dialog keeps the focus; a popover lets Tab out, and closes. */
  trapFocus?: boolean;
}

/** The keyboard in a dialog or popover: Tab stays within it or leaves it. */
export function useModalFocus(options: ModalFocusOptions): void {
  const { initialFocusRef, trapFocus = true } = options;
  useOverlayFocus(options, {
    initialFocusRef,
    readElements: (container) => readTabStops(container).filter(({ tabIndex }) => tabIndex >= 0),
    onKey(event, container, leave) {
      if (event.key !== "Tab") return;
      const stops = readTabStops(container);
      const edge = stops.at(event.shiftKey ? 0 : -1);
      const focused = document.activeElement;
      const isBeforeAll = event.shiftKey && focused === container;
      if (edge && focused !== edge && !isBeforeAll && container.contains(focused)) return;

      if (!trapFocus) {
        leave();
      } else if (edge) {
        event.preventDefault();
        // Scrolls as Tab does: what a long dialog has at its other end may be out of sight.
        stops.at(event.shiftKey ? -1 : 0)!.focus();
      } else {
        consume(event);
        focusWithoutScrolling(container);
      }
    },
  });
}
