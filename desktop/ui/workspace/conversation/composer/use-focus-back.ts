import { useEffect, useRef, type RefObject } from "react";
import { isFocusFree } from "../../../kit/focus/index.ts";

/**
 * Sending a message takes away the button that was pressed, or the options in which it was. Whoever has sent it goes
 * on in the box, unless they have gone elsewhere.
 */
export function useFocusBack(boxRef: RefObject<HTMLTextAreaElement | null>): () => void {
  /** What had the focus when it was asked for. */
  const leftBehind = useRef<Element | null>(null);
  useEffect(() => {
    const before = leftBehind.current;
    leftBehind.current = null;
    const focused = document.activeElement;
    const box = boxRef.current;
    if (!before || !box || focused === box) return;
    const isStillThere = focused === before || !before.isConnected || isFocusFree();
    const isSelecting = document.getSelection()?.isCollapsed === false;
    if (!isStillThere || isSelecting) return;
    box.focus();
    box.setSelectionRange(box.value.length, box.value.length);
  });
  return () => {
    leftBehind.current = document.activeElement;
  };
}
