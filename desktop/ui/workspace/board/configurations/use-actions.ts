import { i18n, translateOrvantaError } from "@orvanta/shared/i18n";
import { useState } from "react";
import { useExclusiveWork } from "../../../kit/focus/index.ts";
import { createServerWait, waitFor } from "../../../store/index.ts";

interface Action {
  /** Tells which control is at work. */
  key: string;
  label: string;
  /** Answers false when it has not come about, for a reason that is told elsewhere. */
  run(signal: AbortSignal): Promise<unknown>;
}

export interface Actions {
  /** Of the action under way; the others wait for the user to try again. */
  pendingKey?: string;
  failure?: Action & { message: string };
  /** Answers whether it has come about. */
  start(action: Action): Promise<boolean>;
  /** Ends the one under way as failed: nobody has to wait for a server. */
  leave(): void;
  forgetFailure(): void;
}

/** One action at a time. One that has failed can be repeated as it was. */
export function useActions(): Actions {
  const { busyKey, work } = useExclusiveWork();
  const [failure, setFailure] = useState<Actions["failure"]>();
  const [[begin, leave]] = useState(createServerWait);

  async function start(action: Action): Promise<boolean> {
    const isDone = await work(action.key, async () => {
      setFailure(undefined);
      const signal = begin();
      try {
        const result = await waitFor(action.run(signal), signal);
        if (signal.aborted) throw new Error(i18n.t("requestCancelled"));
        return result !== false;
      } catch (error) {
        setFailure({ ...action, message: translateOrvantaError(error) });
        return false;
      }
    });
    return isDone ?? false;
  }

  const forgetFailure = () => setFailure(undefined);
  return { pendingKey: busyKey, failure, start, leave, forgetFailure };
}
