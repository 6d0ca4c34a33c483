import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useState } from "react";
import { useExclusiveWork } from "../../../kit/focus/index.ts";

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
  const { busyKey, work } = useExclusiveWork();
  const [failure, setFailure] = useState<Actions["failure"]>();

  async function start(action: Action): Promise<boolean> {
    const isDone = await work(action.key, async () => {
      setFailure(undefined);
      try {
        return (await action.run()) !== false;
      } catch (error) {
        setFailure({ ...action, message: translateOrvantaError(error) });
        return false;
      }
    });
    return isDone ?? false;
  }

  return { pendingKey: busyKey, failure, start, forgetFailure: () => setFailure(undefined) };
}
