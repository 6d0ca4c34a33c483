import type { ConnectionChange, ConnectionInfo, DesktopReleaseChannel } from "./index.ts";

/** The connection to an Orvanta Server. */
export interface ConnectionOperations {
  /** Asked when the page starts: it talks to this server until another one is set. */
  getConnectionInfo(): Promise<ConnectionInfo>;
  /** Connects to a server or goes on without one; what is started afterwards uses the new connection. */
  setConnectionInfo(change: ConnectionChange): Promise<ConnectionInfo>;
  setDesktopReleaseChannel(channel: DesktopReleaseChannel): Promise<never>;
}
