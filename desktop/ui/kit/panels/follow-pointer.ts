import type { PointerEvent as ReactPointerEvent } from "react";

interface PointerFollower {
  /** How far the pointer is from where it was pressed. */
  onMove(x: number, y: number): void;
  onEnd?(): void;
}

/** Follows the pointer wherever it goes, until it is let go or the answered function is called. */
export function followPointer(event: ReactPointerEvent, follower: PointerFollower): () => void {
  const { pointerId, clientX, clientY, currentTarget } = event;
  const listening = new AbortController();
  const { signal } = listening;
  const end = () => {
    if (signal.aborted) return;
    listening.abort();
    follower.onEnd?.();
  };
  // No text is selected on the way, and no frame of another page under the pointer swallows its moves.
  event.preventDefault();
  currentTarget.setPointerCapture(pointerId);
  const isSame = (move: PointerEvent) => move.pointerId === pointerId;
  window.addEventListener(
    "pointermove",
    (move) => isSame(move) && follower.onMove(move.clientX - clientX, move.clientY - clientY),
    { signal },
  );
  for (const type of ["pointerup", "pointercancel"] as const) {
    window.addEventListener(type, (up) => isSame(up) && end(), { signal });
  }
  return end;
}
