import { useEffect, useEffectEvent, useState } from "react";

/**
 * The project's own code looks at what is entered, and takes its time. Whoever sends it meanwhile need not do so
 * again, unless it changes until then.
 */
export function useEarlySend(entered: string, isPreparing: boolean, send: () => void) {
  const [wanted, setWanted] = useState<string>();
  const [dueCount, setDueCount] = useState(0);
  if (wanted !== undefined && !(wanted === entered && isPreparing)) {
    setWanted(undefined);
    if (wanted === entered) setDueCount(dueCount + 1);
  }
  const sendLatest = useEffectEvent(send);
  useEffect(() => {
    if (dueCount > 0) sendLatest();
  }, [dueCount]);
  return { isWanted: wanted !== undefined, sendWhenReady: () => setWanted(entered) };
}
