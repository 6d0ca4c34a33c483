import type { PointerEvent } from "react";
import { followPointer } from "./follow-pointer.ts";
import styles from "./handle.module.css";

interface HandleDrag {
  axis: "x" | "y";
  /** How far the pointer is from where it was pressed; at most once a frame. */
  onMove(offset: number): void;
  /** Not called for a press that has moved nothing. */
  onEnd(offset: number): void;
}

/** Follows the pointer from the press on. Answers how to end the drag, which the release does as well. */
export function startHandleDrag(event: PointerEvent, drag: HandleDrag): () => void {
  const resizing = drag.axis === "x" ? styles.resizingColumns! : styles.resizingRows!;
  let offset = 0;
  let frame = 0;
  const end = followPointer(event, {
    onMove(x, y) {
      offset = drag.axis === "x" ? x : y;
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => drag.onMove(offset));
    },
    onEnd() {
      cancelAnimationFrame(frame);
      document.body.classList.remove(resizing);
      if (frame !== 0) drag.onEnd(offset);
    },
  });
  document.body.classList.add(resizing);
  return end;
}
