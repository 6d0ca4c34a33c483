import type { DesktopUpdateState } from "./types.ts";

/** The updates of the application. Each operation answers the state that it has led to, also when it failed. */
export interface UpdateOperations {
  getDesktopUpdateState(): Promise<DesktopUpdateState>;
  checkForDesktopUpdate(): Promise<DesktopUpdateState>;
  downloadDesktopUpdate(): Promise<DesktopUpdateState>;
  /** Quits the application, installs the update that was downloaded, and starts it. */
  installDesktopUpdate(): Promise<DesktopUpdateState>;
}

export interface UpdateEvents {
  onDesktopUpdateStateChanged: DesktopUpdateState;
}
