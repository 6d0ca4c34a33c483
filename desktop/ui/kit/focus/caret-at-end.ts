import { useLayoutEffect, type RefObject } from "react";

/** Whoever comes back to a text that is half written goes on at its end. */
export function useCaretAtEnd(boxRef: RefObject<HTMLTextAreaElement | null>): void {
  useLayoutEffect(() => {
    const { length } = boxRef.current!.value;
    boxRef.current!.setSelectionRange(length, length);
  }, [boxRef]);
}
