import type { HostHandlers } from "../bridge/index.ts";
import {
  buildConnectionInfo,
  isDesktopReleaseChannel,
  setConnection,
} from "../configuration/index.ts";
import type { DesktopHost } from "./desktop-host.ts";
import { createScheduleHandlers } from "./local-schedules.ts";
import { createLoginItemHandlers } from "./login-item.ts";
import { createProjectHandlers } from "./project-handlers.ts";
import { createRunFileHandlers, createRunHandlers } from "./run-handlers.ts";
import { createServerProjectHandlers } from "./server-project-handlers.ts";
import { createStoredStateHandlers } from "./stored-state-handlers.ts";

/** What a page may ask of the host. */
export function createHostHandlers(host: DesktopHost): HostHandlers {
  const { config, buildInfo, userDataDirectory, env, isPackaged } = host.options;
  const { desktopVersion } = buildInfo;
  const getConnectionInfo = () => buildConnectionInfo({ env, isPackaged, desktopVersion }, config);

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
    ...createLoginItemHandlers(host),
    ...createProjectHandlers(host),
    ...createServerProjectHandlers(host),
    ...createRunHandlers(host),
    ...createRunFileHandlers(host),
    ...createStoredStateHandlers(host),
    ...createScheduleHandlers(host),
  };
}
