import {
  createEmptyWorkflowAuthConfig,
  type WorkflowAuthConfig,
} from "@orvanta/shared/auth-config";
import { readTrimmedString } from "@orvanta/shared/json";
import { writeConfig, type ConfigurationContext, type DesktopConfig } from "./config.ts";
import { resolveReleaseChannelAuth, type DesktopReleaseChannel } from "./server-address.ts";

/** What the page sends to connect to a server, or to work without one. */
export interface ConnectionChange extends Partial<WorkflowAuthConfig> {
  mode: "local" | "remote";
}

/**
 * Saves another connection and works with it from then on. Runs that are under way keep the old one, and
 * so does everything when it can't be saved.
 */
export function setConnection(
  userDataDirectory: string,
  config: DesktopConfig,
  change: ConnectionChange,
): void {
  const { mode, expiresAt, user, source = "manual" } = change;
  const serverUrl = readTrimmedString(change.serverUrl) ?? "";
  const apiKey = readTrimmedString(change.apiKey) ?? "";
  const changed: Pick<DesktopConfig, "mode" | "auth"> =
    mode === "remote"
      ? { mode, auth: { serverUrl, apiKey, expiresAt, user, source } }
      : { mode: "local", auth: createEmptyWorkflowAuthConfig() };
  writeConfig(userDataDirectory, { ...config, ...changed });
  Object.assign(config, changed);
}

/** Follows another channel; whoever is signed in goes on with the channel's server. */
export function setReleaseChannel(
  context: ConfigurationContext,
  config: DesktopConfig,
  releaseChannel: DesktopReleaseChannel,
): void {
  const { mode, auth } = config;
  const changed: Pick<DesktopConfig, "releaseChannel" | "auth"> = {
    releaseChannel,
    auth: mode === "remote" ? resolveReleaseChannelAuth(context, auth, releaseChannel) : auth,
  };
  writeConfig(context.userDataDirectory, { ...config, ...changed });
  Object.assign(config, changed);
}
