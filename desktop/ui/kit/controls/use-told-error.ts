import { useEffect, useState } from "react";

const TYPING_PAUSE_MS = 800;

/**
 * Half an address is no mistake: what is wrong with what the user types is told once they pause, and is gone as soon
 * as it is right.
 */
export function useToldError(error: string | undefined, typed: unknown): string | undefined {
  const [told, setTold] = useState<string>();
  useEffect(() => {
    const timer = setTimeout(() => setTold(error), TYPING_PAUSE_MS);
    return () => clearTimeout(timer);
  }, [error, typed]);
  return error && told;
}
