import { useLayoutEffect } from "react";
import type { ElementRef } from "../focus/index.ts";

/** Which edge it shares with what opened it. Where there is no room, it takes another side. */
export type FloatingPlacement = "bottom-start" | "bottom-end";

/** Lifts an element above the page, beside its anchor. Must stand before what moves the focus into it. */
export function useTopLayer(elementRef: ElementRef, anchorRef: ElementRef): void {
  useLayoutEffect(() => {
    const element = elementRef.current!;
    element.showPopover({ source: anchorRef.current ?? undefined });
    return () => {
      if (element.isConnected) element.hidePopover();
    };
  }, [elementRef, anchorRef]);
}
