/*
 * Switches the release channel through the host, then takes over the update state and connection
 * that it answers, and looks for updates.
 */
import type { DesktopUpdateState } from "../../../host/bridge/index.ts";
import { setConnection } from "../connection/index.ts";
import { revalidateConnection } from "../session/index.ts";
import { runUpdateAction, showUpdateState } from "./updates.ts";

/** Follows another channel, with its updates and its server. Fails where the host can't. */
export async function switchReleaseChannel(channel: DesktopUpdateState["channel"]): Promise<void> {
  const { updateState, connection } = await window.orvantaDesktop.setDesktopReleaseChannel(channel);
  showUpdateState(updateState);
  const { mode, serverUrl, apiKey, expiresAt, user } = connection;
  setConnection({ mode, serverUrl, apiKey, expiresAt, user, status: "idle" });
  void revalidateConnection();
  // Does nothing while another update action is under way; the connection is revalidated
  // meanwhile, without being waited for.
  await runUpdateAction("check");
}
