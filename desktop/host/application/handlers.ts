import type { DesktopLoginItemState, HostHandlers } from "../bridge/index.ts";
import {
  buildConnectionInfo,
  isDesktopReleaseChannel,
  setConnection,
} from "../configuration/index.ts";
import type { DesktopHost } from "./desktop-host.ts";
import { createScheduleHandlers } from "./local-schedules.ts";
import { createProjectHandlers } from "./project-handlers.ts";
import { createRunFileHandlers, createRunHandlers } from "./run-handlers.ts";
import { createServerProjectHandlers } from "./server-project-handlers.ts";
import { createStoredStateHandlers } from "./stored-state-handlers.ts";

/** Starts the application in the tray, without a window. */
export const BACKGROUND_ARGUMENT = "--background";

/** What a page may ask of the host. */
export function createHostHandlers(host: DesktopHost): HostHandlers {
  const { shell, config, buildInfo, userDataDirectory, env, isPackaged, appPath } = host.options;
  const { desktopVersion } = buildInfo;
  const getConnectionInfo = () => buildConnectionInfo({ env, isPackaged, desktopVersion }, config);

  // Running from sources, the program is the script runtime and needs the application's path first.
  const loginArguments = isPackaged ? [BACKGROUND_ARGUMENT] : [appPath, BACKGROUND_ARGUMENT];
  const getDesktopLoginItem = async (): Promise<DesktopLoginItemState> => ({
    enabled: await shell.loginItem.isEnabled(loginArguments),
    backgroundArgument: BACKGROUND_ARGUMENT,
  });

  return {
    getConnectionInfo,
    setConnectionInfo(change) {
      setConnection(userDataDirectory, config, change);
      return getConnectionInfo();
    },
    setDesktopReleaseChannel(channel) {
      if (!isDesktopReleaseChannel(channel)) {
        throw new Error("Desktop release channel must be stable or alpha.");
      }
      throw new Error("Desktop update controller is not ready.");
    },
    getDesktopVersion: () => desktopVersion,
    getDesktopLoginItem,
    async setDesktopLoginItem(enabled) {
      if (typeof enabled !== "boolean") {
        throw new Error("Desktop login item enabled must be a boolean.");
      }
      await shell.loginItem.setEnabled(enabled, loginArguments);
      return getDesktopLoginItem();
    },
    ...createProjectHandlers(host),
    ...createServerProjectHandlers(host),
    ...createRunHandlers(host),
    ...createRunFileHandlers(host),
    ...createStoredStateHandlers(host),
    ...createScheduleHandlers(host),
  };
}
