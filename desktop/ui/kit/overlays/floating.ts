import { useEffectEvent, useLayoutEffect } from "react";
import type { ElementRef } from "../focus/index.ts";

/** Which edge it shares with what opened it. Where there is no room, it takes another side. */
export type FloatingPlacement = "bottom-start" | "bottom-end" | "bottom";

/** Where something stands in a window of this size, beside what opened it. All in pixels. */
export type FloatingPlace = (
  anchor: Pick<DOMRect, "left" | "right" | "top" | "bottom">,
  window: { width: number; height: number },
) => { left: number; width: number; maxHeight: number } & ({ top: number } | { bottom: number });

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

/** Keeps an element where a formula wants it, whatever moves below it. */
export function usePlace(
  elementRef: ElementRef,
  anchorRef: ElementRef,
  place: FloatingPlace | undefined,
): void {
  const isPlaced = place !== undefined;
  const move = useEffectEvent(() => {
    if (!place || !elementRef.current || !anchorRef.current) return;
    const { innerWidth: width, innerHeight: height } = window;
    const box = place(anchorRef.current.getBoundingClientRect(), { width, height });
    const lengths = Object.entries(box).map(([side, pixels]) => [side, `${pixels}px`]);
    const style = { inset: "auto", margin: "0", ...Object.fromEntries(lengths) };
    Object.assign(elementRef.current.style, style);
  });
  useLayoutEffect(() => {
    if (!isPlaced) return undefined;
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    move();
    window.addEventListener("resize", () => move(), options);
    window.addEventListener("scroll", () => move(), options);
    return () => listening.abort();
  }, [isPlaced]);
}
