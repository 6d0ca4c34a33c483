import { useEffect, useState } from "react";

const STEP = 16;

/** Grows to a number within a few frames: what is drawn for each may take long, and the page answers meanwhile. */
export function useGradualCount(target: number): number {
  const [count, setCount] = useState(STEP);
  useEffect(() => {
    if (count >= target) return undefined;
    const frame = requestAnimationFrame(() => setCount(count + STEP));
    return () => cancelAnimationFrame(frame);
  }, [count, target]);
  return target - count <= STEP ? target : count;
}
