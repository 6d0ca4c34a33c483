import {
  createEmptyWorkflowAuthConfig,
  type WorkflowAuthConfig,
} from "@orvanta/shared/auth-config";
import { readTrimmedString } from "@orvanta/shared/json";
import {
  readStoredConfig,
  writeConfig,
  type ConfigurationContext,
  type DesktopConfig,
} from "./config.ts";
import { resolveReleaseChannelAuth, type DesktopReleaseChannel } from "./server-address.ts";

/** What the page sends to connect to a server, or to work without one. */
export interface ConnectionChange extends Partial<WorkflowAuthConfig> {
  mode: "local" | "remote";
}

/** Works with another connection from then on. Runs that are under way keep the old one. */
export function setConnection(
  userDataDirectory: string,
  config: DesktopConfig,
  change: ConnectionChange,
): void {
  const { mode, expiresAt, user, source = "manual" } = change;
  const serverUrl = readTrimmedString(change.serverUrl) ?? "";
  const apiKey = readTrimmedString(change.apiKey) ?? "";
  changeConfig(
    userDataDirectory,
    config,
    mode === "remote"
      ? { mode, auth: { serverUrl, apiKey, expiresAt, user, source } }
      : { mode: "local", auth: createEmptyWorkflowAuthConfig() },
  );
}

/** Follows another channel; whoever is signed in goes on with the channel's server. */
export function setReleaseChannel(
  context: ConfigurationContext,
  config: DesktopConfig,
  releaseChannel: DesktopReleaseChannel,
): void {
  const { userDataDirectory } = context;
  if (config.mode === "remote") {
    const auth = resolveReleaseChannelAuth(context, config.auth, releaseChannel);
    changeConfig(userDataDirectory, config, { releaseChannel, auth });
    return;
  }
  // The file may keep the sign-in to another server than the one that is named now.
  writeConfig(userDataDirectory, {
    ...config,
    ...readStoredConfig(userDataDirectory),
    releaseChannel,
  });
  config.releaseChannel = releaseChannel;
}

/** Saves the change first: when that fails, everything goes on as before. */
function changeConfig(
  userDataDirectory: string,
  config: DesktopConfig,
  change: Partial<DesktopConfig>,
): void {
  writeConfig(userDataDirectory, { ...config, ...change });
  Object.assign(config, change);
}
