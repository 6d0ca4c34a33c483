import { translateOrvantaError } from "@orvanta/shared/i18n";
import { create } from "zustand";
import type { DesktopUpdateState } from "../../../host/bridge/index.ts";

const ACTIONS = {
  check: () => window.orvantaDesktop.checkForDesktopUpdate(),
  download: () => window.orvantaDesktop.downloadDesktopUpdate(),
  install: () => window.orvantaDesktop.installDesktopUpdate(),
};

export type UpdateAction = keyof typeof ACTIONS;

export interface DesktopUpdates {
  /** None until the host has answered. */
  state?: DesktopUpdateState;
  /** What this window has asked for and still waits for. */
  action?: UpdateAction;
  /** What could not be asked of the host, and why; without an action, how things stand. */
  failure?: { action?: UpdateAction; detail: string };
}

export const useDesktopUpdates = create<DesktopUpdates>()(() => ({}));

/** Shown by every view at once, and takes the place of a failure to ask. */
export function showUpdateState(state: DesktopUpdateState): void {
  useDesktopUpdates.setState({ state, failure: undefined });
}

/** Called once for each page. Lets the host look for an update where nobody has yet. */
export async function followDesktopUpdates(): Promise<void> {
  const { getDesktopUpdateState, onDesktopUpdateStateChanged } = window.orvantaDesktop;
  onDesktopUpdateStateChanged(showUpdateState);
  try {
    const state = await getDesktopUpdateState();
    showUpdateState(state);
    if (state.status === "idle" && state.canCheck) await runUpdateAction("check");
  } catch (error) {
    useDesktopUpdates.setState({ failure: { detail: translateOrvantaError(error) } });
  }
}

/** One at a time. What the host refuses or fails to do stands in the state that it answers. */
export async function runUpdateAction(action: UpdateAction): Promise<void> {
  if (useDesktopUpdates.getState().action) return;
  useDesktopUpdates.setState({ action, failure: undefined });
  try {
    showUpdateState(await ACTIONS[action]());
  } catch (error) {
    useDesktopUpdates.setState({ failure: { action, detail: translateOrvantaError(error) } });
  } finally {
    useDesktopUpdates.setState({ action: undefined });
  }
}
