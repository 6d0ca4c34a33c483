import type { PointerEvent } from "react";
import { followPointer } from "./follow-pointer.ts";
import styles from "./handle.module.css";

interface HandleDrag {
  /** How far the pointer is from where it was pressed; at most once a frame. */
  onMove(offset: number): void;
  /** Not called for a press that has moved nothing. */
  onEnd(offset: number): void;
}

/** Follows the pointer from the press on. Answers how to end the drag, which the release does as well. */
export function startHandleDrag(event: PointerEvent, drag: HandleDrag): () => void {
  let offset = 0;
  let frame = 0;
  const end = followPointer(event, {
    onMove(x) {
      offset = x;
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => drag.onMove(offset));
    },
    onEnd() {
      cancelAnimationFrame(frame);
      document.body.classList.remove(styles.resizing!);
      if (frame !== 0) drag.onEnd(offset);
    },
  });
  document.body.classList.add(styles.resizing!);
  return end;
}
