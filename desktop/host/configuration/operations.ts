import type { ConnectionChange, ConnectionInfo, DesktopReleaseChannel } from "./index.ts";

/** The connection to an Orvanta Server. */
export interface ConnectionOperations {
  getConnectionInfo(): Promise<ConnectionInfo>;
  /** Connects to a server or goes on without one; what is started afterwards uses the new connection. */
  setConnectionInfo(change: ConnectionChange): Promise<ConnectionInfo>;
  setDesktopReleaseChannel(channel: DesktopReleaseChannel): Promise<never>;
}
