import { useEffect, useRef, type RefObject } from "react";

/**
 * Sending a message can close its box, or take away the button that was pressed. Whoever has sent it goes on
 * in the box as soon as they can, unless they have gone elsewhere.
 */
export function useFocusBack(
  boxRef: RefObject<HTMLTextAreaElement | null>,
  isDisabled: boolean,
  isWanted: boolean,
): () => void {
  const isAwaited = useRef(isWanted);
  useEffect(() => {
    const box = boxRef.current;
    if (!isAwaited.current || isDisabled || !box) return;
    isAwaited.current = false;
    const isSelecting = document.getSelection()?.isCollapsed === false;
    if (document.activeElement !== document.body || isSelecting) return;
    box.focus();
    box.setSelectionRange(box.value.length, box.value.length);
  });
  return () => {
    isAwaited.current = true;
  };
}
