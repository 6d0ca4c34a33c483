import { readFileSync } from "node:fs";
import path from "node:path";
import {
  createEmptyWorkflowAuthConfig,
  normalizeWorkflowAuthConfig,
  ORVANTA_DESKTOP_CONFIG_FILE_NAME,
  replacePrivateFile,
  type WorkflowAuthConfig,
  type WorkflowAuthUser,
} from "@orvanta/shared/auth-config";
import { isRecord, readTrimmedString } from "@orvanta/shared/json";
import {
  isAnotherServerNamed,
  isDesktopReleaseChannel,
  resolveDefaultLocalOrvantaServerUrl,
  resolveReleaseChannelAuth,
  type DesktopReleaseChannel,
  type ServerAddressContext,
} from "./server-address.ts";

/**
 * How the application works: on its own or signed in to a server.
 *
 * There is one such record. It is changed in place, so that everything that was given it at the
 * start works with the connection of the moment.
 */
export interface DesktopConfig {
  mode: "local" | "remote";
  releaseChannel: DesktopReleaseChannel;
  auth: WorkflowAuthConfig;
}

/** The connection as the page sees it. In local mode no key reaches the page. */
export interface ConnectionInfo {
  mode: "local" | "remote";
  releaseChannel: DesktopReleaseChannel;
  serverUrl: string;
  apiKey: string;
  desktopVersion: string;
  expiresAt?: string;
  user?: WorkflowAuthUser;
}

export interface ConfigurationContext extends ServerAddressContext {
  userDataDirectory: string;
}

/** The saved record; none when the file is missing or can't be read. */
export function readStoredConfig(userDataDirectory: string): DesktopConfig | undefined {
  let stored: unknown;
  try {
    const file = path.join(userDataDirectory, ORVANTA_DESKTOP_CONFIG_FILE_NAME);
    stored = JSON.parse(readFileSync(file, "utf8"));
  } catch {
    return undefined;
  }
  const fields = isRecord(stored) ? stored : {};
  const channel = fields["releaseChannel"];
  return {
    mode: fields["mode"] === "remote" ? "remote" : "local",
    releaseChannel: isDesktopReleaseChannel(channel) ? channel : "stable",
    // Earlier versions kept the sign-in at the top of the file.
    auth: normalizeWorkflowAuthConfig("auth" in fields ? fields["auth"] : fields),
  };
}

export function hasAuthenticatedUser({ mode, auth }: DesktopConfig): boolean {
  const isUserKnown = !auth.user || auth.user.userId.trim() !== "";
  return (
    mode === "remote" && auth.serverUrl.trim() !== "" && auth.apiKey.trim() !== "" && isUserKnown
  );
}

export function resolveConfiguredDesktopReleaseChannel(
  env: NodeJS.ProcessEnv,
  stored?: DesktopConfig,
): DesktopReleaseChannel {
  const chosen = env["ORVANTA_DESKTOP_RELEASE_CHANNEL"]?.trim();
  return isDesktopReleaseChannel(chosen) ? chosen : (stored?.releaseChannel ?? "stable");
}

function isSignedInElsewhere(context: ServerAddressContext, config: DesktopConfig): boolean {
  return hasAuthenticatedUser(config) && isAnotherServerNamed(context, config.auth.serverUrl);
}

/** The record with which the application starts. Nothing is written. */
export function readConfig(context: ConfigurationContext): DesktopConfig {
  const { env } = context;
  const saved = readStoredConfig(context.userDataDirectory);
  const releaseChannel = resolveConfiguredDesktopReleaseChannel(env, saved);
  // A sign-in to another server than the one that is named stays in its file, and counts again with its own.
  const stored = saved && isSignedInElsewhere(context, saved) ? undefined : saved;
  if (stored && hasAuthenticatedUser(stored)) {
    const auth = resolveReleaseChannelAuth(context, stored.auth, releaseChannel);
    return { ...stored, releaseChannel, auth };
  }
  const serverUrl = readTrimmedString(env["ORVANTA_SERVER_URL"]);
  const apiKey =
    readTrimmedString(env["ORVANTA_SERVER_ADMIN_KEY"]) ??
    readTrimmedString(env["ORVANTA_SERVER_TOKEN"]);
  if (serverUrl || apiKey) {
    const auth = normalizeWorkflowAuthConfig({ serverUrl, apiKey, source: "manual" });
    return { mode: "remote", releaseChannel, auth };
  }
  return { mode: "local", auth: createEmptyWorkflowAuthConfig(), ...stored, releaseChannel };
}

/** Nothing is awaited: a change and its saving are one step. */
export function writeConfig(userDataDirectory: string, config: DesktopConfig): void {
  const { mode, releaseChannel } = config;
  const auth = normalizeWorkflowAuthConfig(config.auth);
  const file = path.join(userDataDirectory, ORVANTA_DESKTOP_CONFIG_FILE_NAME);
  replacePrivateFile(file, JSON.stringify({ mode, releaseChannel, auth }, null, 2));
}

export function buildConnectionInfo(
  context: ServerAddressContext & { desktopVersion: string },
  { mode, releaseChannel, auth }: DesktopConfig,
): ConnectionInfo {
  const { desktopVersion } = context;
  if (mode === "local") {
    const serverUrl =
      auth.serverUrl || resolveDefaultLocalOrvantaServerUrl(context, releaseChannel);
    return { mode, releaseChannel, serverUrl, apiKey: "", desktopVersion };
  }
  const { serverUrl, apiKey, expiresAt, user } = auth;
  return {
    mode,
    releaseChannel,
    serverUrl,
    apiKey,
    desktopVersion,
    ...(expiresAt && { expiresAt }),
    ...(user && { user }),
  };
}

/** What tells a run process where the server is; half a connection is none. */
export function createOrvantaServerConnectionEnv({
  serverUrl,
  apiKey,
}: WorkflowAuthConfig): Record<string, string> {
  const address = serverUrl.trim();
  const key = apiKey.trim();
  return address && key ? { ORVANTA_SERVER_URL: address, ORVANTA_SERVER_ADMIN_KEY: key } : {};
}

/** The same for commands that work with the server: only for those who are signed in. */
export function createDesktopOrvantaCliConnectionEnv({
  mode,
  auth,
}: DesktopConfig): Record<string, string> {
  return mode === "remote" ? createOrvantaServerConnectionEnv(auth) : {};
}
