import { useEffectEvent, useLayoutEffect } from "react";
import { isComposing } from "./composition.ts";
import type { ElementRef } from "./initial-and-return-focus.ts";
import { useOverlayFocusLayer } from "./layers.ts";

interface OverlayEvents {
  containerRef: ElementRef;
  /** What opened the overlay. A press there is its own: it opens and closes. */
  openerRef?: ElementRef;
  onKey(event: KeyboardEvent, container: HTMLElement): void;
  onPressOutside?(): void;
}

/**
 * Hears keys and presses before anything in the page does, for as long as the overlay is the topmost. So one
 * Escape and one press beside it close one overlay.
 */
export function useOverlayEvents(overlay: OverlayEvents): void {
  const { containerRef } = overlay;
  const isTopmost = useOverlayFocusLayer();

  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const container = containerRef.current;
    if (!container || !isTopmost() || belongsToBrowser(event)) return;
    // A key that is held down since before the overlay opened presses nothing in it.
    if (event.repeat && event.key === "Enter" && event.target instanceof HTMLButtonElement) {
      event.preventDefault();
    }
    overlay.onKey(event, container);
  });
  const onMouseDown = useEffectEvent((event: MouseEvent) => {
    const container = containerRef.current;
    // The buttons beside the first three lead back and forward, wherever the pointer is.
    if (event.button > 2 || !container || !isTopmost() || isWithin(event, container)) return;
    // Nothing behind a dialog can take the focus, which returns to what opened it.
    if (event.target === container) event.preventDefault();
    // The second half of a double click belongs to what has opened the overlay.
    if (event.detail > 1 || overlay.openerRef?.current?.contains(event.target as Node)) return;
    overlay.onPressOutside?.();
  });

  // A press in a frame is told to the frame alone. All that the page hears is that it has lost the focus.
  const onBlur = useEffectEvent(() => {
    const isInFrame = document.activeElement instanceof HTMLIFrameElement;
    if (isTopmost() && isInFrame) overlay.onPressOutside?.();
  });

  useLayoutEffect(() => {
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    window.addEventListener("keydown", (event) => onKeyDown(event), options);
    window.addEventListener("mousedown", (event) => onMouseDown(event), options);
    window.addEventListener("blur", ({ target }) => target === window && onBlur(), options);
    return () => listening.abort();
  }, []);
}

/** An input method and the list of a select have keys of their own, Escape among them. */
function belongsToBrowser(event: KeyboardEvent): boolean {
  return isComposing(event) || document.querySelector("select:open") !== null;
}

/** A press on the dimmed page around a dialog is told as one on the dialog itself. */
function isWithin({ target, clientX, clientY }: MouseEvent, container: HTMLElement): boolean {
  if (target !== container) return container.contains(target as Node);
  const { left, right, top, bottom } = container.getBoundingClientRect();
  return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
}
