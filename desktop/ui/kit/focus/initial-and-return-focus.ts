import { useEffectEvent, useLayoutEffect, type RefObject } from "react";
import { focusWithoutScrolling } from "./focusable.ts";

export type ElementRef = RefObject<HTMLElement | null>;

interface InitialAndReturnFocusOptions {
  containerRef: ElementRef;
  initialFocusRef?: ElementRef;
  /** The first of them takes the focus where no element is named. */
  readElements(container: HTMLElement): HTMLElement[];
  /** What opened the overlay; without it the focus returns to where it was. */
  returnFocusRef?: ElementRef;
  /** Switched off by whoever closes the overlay and moves the focus itself. */
  restoreFocusRef: RefObject<boolean>;
}

/** Moves the focus into an overlay when it opens, and back when it closes. */
export function useInitialAndReturnFocus(options: InitialAndReturnFocusOptions): void {
  const { restoreFocusRef } = options;

  const enter = useEffectEvent((): Element | null => {
    const { initialFocusRef, readElements } = options;
    const container = options.containerRef.current!;
    const returnTarget = options.returnFocusRef?.current ?? document.activeElement;
    focusWithoutScrolling(initialFocusRef?.current ?? readElements(container)[0] ?? container);
    return returnTarget;
  });
  const leave = useEffectEvent((returnTarget: Element | null) => {
    // Whoever went on in a frame stays there.
    if (document.activeElement instanceof HTMLIFrameElement) return;
    focusWithoutScrolling(options.returnFocusRef?.current, returnTarget);
  });

  useLayoutEffect(() => {
    restoreFocusRef.current = true;
    const returnTarget = enter();
    return () => {
      if (restoreFocusRef.current) leave(returnTarget);
    };
  }, [restoreFocusRef]);
}
