/*
 * Measures an ancestor's inner width before the first paint and again whenever its size changes.
 */
import { useLayoutEffect, useState } from "react";
import type { ElementRef } from "../focus/index.ts";

/** How wide the closest element around this one is that matches. */
export function useSurroundingWidth(elementRef: ElementRef, selector: string): number {
  // Until measured, no width limit applies.
  const [width, setWidth] = useState(Infinity);
  useLayoutEffect(() => {
    // The search starts at the parent, so the element itself can't match; some ancestor must.
    const surrounding = elementRef.current!.parentElement!.closest(selector)!;
    const measure = () => setWidth(surrounding.clientWidth);
    const observer = new ResizeObserver(measure);
    observer.observe(surrounding);
    measure();
    return () => observer.disconnect();
  }, [elementRef, selector]);
  return width;
}
