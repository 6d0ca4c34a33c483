import { useRef, useState } from "react";
import { flushSync } from "react-dom";
import { useFocusAfterWork } from "../../../kit/focus/index.ts";

interface Action {
  /** Tells which control is at work. */
  key: string;
  label: string;
  /** Answers false when it has not come about, for a reason that is told elsewhere. */
  run(): Promise<unknown>;
}

export interface Actions {
  /** Of the action under way; the others wait for the user to try again. */
  pendingKey?: string;
  failure?: Action & { message: string };
  /** Answers whether it has come about. */
  start(action: Action): Promise<boolean>;
  forgetFailure(): void;
}

/** One action at a time. One that has failed can be repeated as it was. */
export function useActions(): Actions {
  const isBusy = useRef(false);
  const [pendingKey, setPendingKey] = useState<string>();
  const [failure, setFailure] = useState<Actions["failure"]>();
  useFocusAfterWork(pendingKey !== undefined);

  async function start(action: Action): Promise<boolean> {
    if (isBusy.current) return false;
    isBusy.current = true;
    setPendingKey(action.key);
    setFailure(undefined);
    try {
      return (await action.run()) !== false;
    } catch (error) {
      setFailure({ ...action, message: error instanceof Error ? error.message : String(error) });
      return false;
    } finally {
      isBusy.current = false;
      // Whoever has waited may give the focus to a control that was disabled until now.
      flushSync(() => setPendingKey(undefined));
    }
  }

  return { pendingKey, failure, start, forgetFailure: () => setFailure(undefined) };
}
