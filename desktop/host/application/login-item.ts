import type { RoomHandlers } from "../bridge/index.ts";
import type { DesktopHost } from "./desktop-host.ts";
import type { ApplicationOperations, DesktopLoginItemState } from "./operations.ts";

/** Starts the application in the tray, without a window. */
export const BACKGROUND_ARGUMENT = "--background";

/** The application's start at login, which the system keeps. */
export function createLoginItemHandlers({ options }: DesktopHost) {
  const { shell, isPackaged, appPath } = options;
  // Running from sources, the program is the script runtime and needs the application's path first.
  const loginArguments = isPackaged ? [BACKGROUND_ARGUMENT] : [appPath, BACKGROUND_ARGUMENT];
  const getDesktopLoginItem = async (): Promise<DesktopLoginItemState> => ({
    enabled: await shell.loginItem.isEnabled(loginArguments),
    backgroundArgument: BACKGROUND_ARGUMENT,
  });
  return {
    getDesktopLoginItem,
    async setDesktopLoginItem(enabled) {
      if (typeof enabled !== "boolean") {
        throw new Error("Desktop login item enabled must be a boolean.");
      }
      await shell.loginItem.setEnabled(enabled, loginArguments);
      return getDesktopLoginItem();
    },
  } satisfies Partial<RoomHandlers<ApplicationOperations>>;
}
