import { useEffect, useState } from "react";

/**
 * The project's own code looks at what is typed, and takes its time. Whoever presses Enter meanwhile need not press
 * it again, unless they go on writing. Gives back what notes the wish.
 */
export function useEarlySend(text: string, isPreparing: boolean, send: () => void): () => void {
  const [wanted, setWanted] = useState<string>();
  useEffect(() => {
    if (wanted === undefined || isPreparing) return;
    setWanted(undefined);
    if (wanted === text) send();
  });
  return () => setWanted(text);
}
