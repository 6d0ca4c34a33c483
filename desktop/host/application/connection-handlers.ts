import type { ConnectionInfo, HostHandlers } from "../bridge/index.ts";
import {
  buildConnectionInfo,
  isDesktopReleaseChannel,
  setConnection,
  setReleaseChannel,
} from "../configuration/index.ts";
import type { DesktopHost } from "./desktop-host.ts";

/** The connection to an Orvanta Server. */
export function createConnectionHandlers({ options, updates }: DesktopHost) {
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
  } satisfies Partial<HostHandlers>;
}
