import { useEffect, useRef } from "react";

/**
 * The project's own code looks at what is typed, and takes its time. Whoever presses Enter meanwhile need not press
 * it again, unless they go on writing. Gives back what notes the wish.
 */
export function useEarlySend(text: string, isPreparing: boolean, send: () => void): () => void {
  const wanted = useRef<string>(undefined);
  useEffect(() => {
    if (wanted.current === undefined || isPreparing) return;
    const isStillWanted = wanted.current === text;
    wanted.current = undefined;
    if (isStillWanted) send();
  });
  return () => {
    wanted.current = text;
  };
}
