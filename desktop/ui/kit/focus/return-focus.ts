import { useLayoutEffect } from "react";
import { focusWithoutScrolling } from "./focusable.ts";
import type { ElementRef } from "./initial-and-return-focus.ts";

/** What opened a panel gets the focus back when the panel goes away with it. */
export function useReturnFocus(panelRef: ElementRef): void {
  useLayoutEffect(() => {
    const panel = panelRef.current!;
    const opener = document.activeElement;
    return () => {
      if (panel.contains(document.activeElement)) focusWithoutScrolling(opener);
    };
  }, [panelRef]);
}
