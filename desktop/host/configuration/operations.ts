import type { DesktopUpdateState } from "../updates/types.ts";
import type { ConnectionChange, ConnectionInfo, DesktopReleaseChannel } from "./index.ts";

interface ReleaseChannelChange {
  releaseChannel: DesktopReleaseChannel;
  updateState: DesktopUpdateState;
  connection: ConnectionInfo;
}

/** The connection to an Orvanta Server. */
export interface ConnectionOperations {
  /** Asked when the page starts: it talks to this server until another one is set. */
  getConnectionInfo(): Promise<ConnectionInfo>;
  /** Connects to a server or goes on without one; what is started afterwards uses the new connection. */
  setConnectionInfo(change: ConnectionChange): Promise<ConnectionInfo>;
  /** Follows another channel, with its updates and its server. Refused while an update is under way. */
  setDesktopReleaseChannel(channel: DesktopReleaseChannel): Promise<ReleaseChannelChange>;
}
