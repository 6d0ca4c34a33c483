import { useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useFocusAfterWork } from "./focus-after-work.ts";

interface ExclusiveWork {
  /** Of the work under way: tells which control is at it. */
  busyKey?: string;
  /** Nothing comes of what is asked for meanwhile. */
  work<Result>(key: string, run: () => Promise<Result>): Promise<Result | undefined>;
}

/** One piece of work at a time, for controls that are disabled until it ends. */
export function useExclusiveWork(): ExclusiveWork {
  const isBusy = useRef(false);
  const [busyKey, setBusyKey] = useState<string>();
  useFocusAfterWork(busyKey !== undefined);

  async function work<Result>(
    key: string,
    run: () => Promise<Result>,
  ): Promise<Result | undefined> {
    if (isBusy.current) return undefined;
    isBusy.current = true;
    setBusyKey(key);
    try {
      return await run();
    } finally {
      isBusy.current = false;
      // At once: whoever waits for this may give the focus to a control that was disabled.
      flushSync(() => setBusyKey(undefined));
    }
  }

  return { busyKey, work };
}
