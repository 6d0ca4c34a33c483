import type { WorkflowAuthConfig } from "@orvanta/shared/auth-config";
import { readTrimmedString } from "@orvanta/shared/json";

/** The release channel of the application; each may have a server of its own. */
export type DesktopReleaseChannel = "stable" | "alpha";

/** Where the servers of the channels are; a build that has such servers sets them. */
export const DEFAULT_RELEASE_ORVANTA_SERVER_URL = "";
export const DEFAULT_ALPHA_ORVANTA_SERVER_URL = "";

export interface ServerAddressContext {
  env: NodeJS.ProcessEnv;
  isPackaged: boolean;
}

export function isDesktopReleaseChannel(value: unknown): value is DesktopReleaseChannel {
  return value === "stable" || value === "alpha";
}

/** The server that a channel uses unless the user names one. */
export function resolveDefaultLocalOrvantaServerUrl(
  context: ServerAddressContext,
  channel: DesktopReleaseChannel = "stable",
): string {
  const chosen = readTrimmedString(context.env["ORVANTA_DESKTOP_DEFAULT_SERVER_URL"]);
  if (chosen) return chosen;
  if (!context.isPackaged) return "";
  return channel === "alpha"
    ? DEFAULT_ALPHA_ORVANTA_SERVER_URL
    : DEFAULT_RELEASE_ORVANTA_SERVER_URL;
}

export function resolveConfiguredOrvantaServerUrl(
  context: ServerAddressContext,
  channel: DesktopReleaseChannel,
): string {
  return (
    readTrimmedString(context.env["ORVANTA_SERVER_URL"]) ??
    resolveDefaultLocalOrvantaServerUrl(context, channel)
  );
}

/**
 * Whether the user has named another server than the one that a key was given for. One that has only got another port,
 * or a certificate, is the same.
 */
export function isAnotherServerNamed({ env }: ServerAddressContext, serverUrl: string): boolean {
  const named = readTrimmedString(env["ORVANTA_DESKTOP_DEFAULT_SERVER_URL"]);
  if (!named || readTrimmedString(env["ORVANTA_SERVER_URL"])) return false;
  return URL.parse(named)?.hostname !== URL.parse(serverUrl)?.hostname;
}

/** The sign-in moved to the channel's server; without such a server it stays as it is. */
export function resolveReleaseChannelAuth(
  context: ServerAddressContext,
  auth: WorkflowAuthConfig,
  channel: DesktopReleaseChannel,
): WorkflowAuthConfig {
  const serverUrl = resolveConfiguredOrvantaServerUrl(context, channel);
  return serverUrl ? { ...auth, serverUrl } : auth;
}
