import { useEffect, useState } from "react";

interface TimeSpan {
  isRunning: boolean;
  startedAt?: string;
  /** Stands when it is over, or when nobody knows when it began. */
  durationMs?: number;
}

/** How long something takes, counted anew every so many milliseconds while it runs. */
export function useLiveDuration(span: TimeSpan, everyMs: number): number | undefined {
  const { isRunning, startedAt = "", durationMs } = span;
  const [now, setNow] = useState(Date.now);
  useEffect(() => {
    if (!isRunning) return undefined;
    const count = () => setNow(Date.now());
    count();
    const timer = setInterval(count, everyMs);
    return () => clearInterval(timer);
  }, [isRunning, everyMs]);
  const start = isRunning ? Date.parse(startedAt) : Number.NaN;
  return Number.isNaN(start) ? durationMs : Math.max(0, now - start);
}
