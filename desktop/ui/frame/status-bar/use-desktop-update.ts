import { translateOrvantaError } from "@orvanta/shared/i18n";
import { useEffect, useState } from "react";
import type { DesktopUpdateState } from "../../../host/bridge/index.ts";

const ACTIONS = {
  check: () => window.orvantaDesktop.checkForDesktopUpdate(),
  download: () => window.orvantaDesktop.downloadDesktopUpdate(),
  install: () => window.orvantaDesktop.installDesktopUpdate(),
};

type UpdateAction = keyof typeof ACTIONS;

export interface DesktopUpdate {
  /** None until the host has answered. */
  state?: DesktopUpdateState;
  /** What this window has asked for and still waits for. */
  action?: UpdateAction;
  /** Why the host could not be asked. */
  error: string;
  run(action: UpdateAction): Promise<void>;
}

/** Follows the application's updates in the host, and lets it look for one where nobody has yet. */
export function useDesktopUpdate(): DesktopUpdate {
  const [state, setState] = useState<DesktopUpdateState>();
  const [action, setAction] = useState<UpdateAction>();
  const [error, setError] = useState("");

  const fail = (failure: unknown) => setError(translateOrvantaError(failure));

  async function run(next: UpdateAction): Promise<void> {
    setAction(next);
    setError("");
    await ACTIONS[next]().then(setState, fail);
    setAction(undefined);
  }

  useEffect(() => {
    const { getDesktopUpdateState, onDesktopUpdateStateChanged } = window.orvantaDesktop;
    const stop = onDesktopUpdateStateChanged(setState);
    getDesktopUpdateState().then((found) => {
      setState(found);
      if (found.status === "idle" && found.canCheck) void run("check");
    }, fail);
    return stop;
  }, []);

  return { state, action, error, run };
}
