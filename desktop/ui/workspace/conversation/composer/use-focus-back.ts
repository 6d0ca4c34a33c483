import { useEffect, useRef, type RefObject } from "react";
import { isFocusFree } from "../../../kit/focus/index.ts";

/**
 * Sending a message can close its box, or take away the button that was pressed. Whoever has pressed it goes on
 * in the box as soon as they can, unless they have gone elsewhere.
 */
export function useFocusBack(
  boxRef: RefObject<HTMLTextAreaElement | null>,
  isDisabled: boolean,
): () => void {
  /** What had the focus when it was asked for. */
  const leftBehind = useRef<Element | null>(null);
  useEffect(() => {
    const box = boxRef.current;
    if (!leftBehind.current || isDisabled || !box) return;
    const isStillThere = document.activeElement === leftBehind.current || isFocusFree();
    leftBehind.current = null;
    const isSelecting = document.getSelection()?.isCollapsed === false;
    if (document.activeElement === box || !isStillThere || isSelecting) return;
    box.focus();
    box.setSelectionRange(box.value.length, box.value.length);
  });
  return () => {
    leftBehind.current = document.activeElement;
  };
}
