import type { PointerEvent as ReactPointerEvent } from "react";
import styles from "./handle.module.css";

interface HandleDrag {
  /** How far the pointer is from where it was pressed; at most once a frame. */
  onMove(offset: number): void;
  /** Not called for a press that has moved nothing. */
  onEnd(offset: number): void;
}

/** Follows the pointer from the press on. Answers how to end the drag, which the release does as well. */
export function startHandleDrag(event: ReactPointerEvent, drag: HandleDrag): () => void {
  const { pointerId, clientX: start } = event;
  let offset = 0;
  let frame = 0;
  const listening = new AbortController();

  function follow(move: PointerEvent): void {
    if (move.pointerId !== pointerId) return;
    offset = move.clientX - start;
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => drag.onMove(offset));
  }

  function end(): void {
    if (listening.signal.aborted) return;
    listening.abort();
    cancelAnimationFrame(frame);
    document.body.classList.remove(styles.resizing!);
    if (frame !== 0) drag.onEnd(offset);
  }

  event.preventDefault();
  // A frame of another page under the pointer would swallow its moves.
  event.currentTarget.setPointerCapture(pointerId);
  document.body.classList.add(styles.resizing!);
  const { signal } = listening;
  window.addEventListener("pointermove", follow, { signal });
  for (const type of ["pointerup", "pointercancel"] as const) {
    window.addEventListener(type, (up) => up.pointerId === pointerId && end(), { signal });
  }
  return end;
}
