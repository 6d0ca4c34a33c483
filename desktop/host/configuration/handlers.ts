import type { RoomHandlers } from "../bridge/room-handlers.ts";
import type { DesktopBuildInfo } from "../runtime-paths/index.ts";
import type { UpdateController } from "../updates/index.ts";
import {
  buildConnectionInfo,
  type ConfigurationContext,
  type ConnectionInfo,
  type DesktopConfig,
} from "./config.ts";
import { setConnection, setReleaseChannel } from "./connection.ts";
import type { ConnectionOperations } from "./operations.ts";
import { isDesktopReleaseChannel } from "./server-address.ts";

/** What the connection needs of the application. */
export interface ConnectionHost {
  readonly options: ConfigurationContext & {
    config: DesktopConfig;
    buildInfo: DesktopBuildInfo;
    window: { serverAddress: string };
  };
  readonly updates: { getController(): Promise<Pick<UpdateController, "setReleaseChannel">> };
}

/** The connection to an Orvanta Server. */
export function createConnectionHandlers({
  options,
  updates,
}: ConnectionHost): RoomHandlers<ConnectionOperations> {
  const { config, buildInfo, userDataDirectory, window } = options;
  const describe = () => buildConnectionInfo({ ...options, ...buildInfo }, config);
  /** The page works with this server from now on, also while it signs in and nothing is saved yet. */
  const handOver = (): ConnectionInfo => {
    const connection = describe();
    window.serverAddress = connection.serverUrl;
    return connection;
  };

  return {
    getConnectionInfo: handOver,
    setConnectionInfo(change) {
      setConnection(userDataDirectory, config, change);
      // Whoever signs out keeps the server, to sign in again.
      return config.mode === "remote" ? handOver() : describe();
    },
    async setDesktopReleaseChannel(channel) {
      if (!isDesktopReleaseChannel(channel)) {
        throw new Error("Desktop release channel must be stable or alpha.");
      }
      const controller = await updates.getController();
      const save = () => setReleaseChannel(options, config, channel);
      const updateState = controller.setReleaseChannel(channel, save);
      return { releaseChannel: channel, updateState, connection: handOver() };
    },
  };
}
