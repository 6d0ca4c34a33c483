import { isRecord, readTrimmedString } from "@orvanta/shared/json";

const SOURCES = ["device_flow", "manual", "password"] as const;

/** How a key was obtained: the command line's browser flow, typed in by hand, or the desktop's login form. */
export type WorkflowAuthSource = (typeof SOURCES)[number];

export interface WorkflowAuthUser {
  userId: string;
  email: string;
  displayName: string;
  avatarUrl?: string;
}

/** A sign-in to the Orvanta Server. It counts as signed in when address and key are both non-blank. */
export interface WorkflowAuthConfig {
  serverUrl: string;
  apiKey: string;
  /** ISO-8601 time at which the key expires. */
  expiresAt?: string;
  user?: WorkflowAuthUser;
  source?: WorkflowAuthSource;
}

const THREE_DAYS_MS = 3 * 24 * 60 * 60 * 1000;

export function createEmptyWorkflowAuthConfig(): WorkflowAuthConfig {
  return { serverUrl: "", apiKey: "" };
}

/** Turns whatever was read from disk into a valid record; what can't be used is left out. */
export function normalizeWorkflowAuthConfig(value: unknown): WorkflowAuthConfig {
  if (!isRecord(value)) return createEmptyWorkflowAuthConfig();
  // `remoteUrl` and `token` are the names that earlier versions wrote.
  const config: WorkflowAuthConfig = {
    serverUrl: readTrimmedString(value["serverUrl"]) ?? readTrimmedString(value["remoteUrl"]) ?? "",
    apiKey: readTrimmedString(value["apiKey"]) ?? readTrimmedString(value["token"]) ?? "",
  };
  const expiresAt = readTrimmedString(value["expiresAt"]);
  const user = readUser(value["user"]);
  const source = SOURCES.find((known) => known === value["source"]);
  if (expiresAt) config.expiresAt = expiresAt;
  if (user) config.user = user;
  if (source) config.source = source;
  return config;
}

function readUser(value: unknown): WorkflowAuthUser | undefined {
  if (typeof value !== "object" || value === null) return undefined;
  const fields = value as Record<string, unknown>;
  const user: WorkflowAuthUser = {
    userId: readTrimmedString(fields["userId"]) ?? "",
    email: readTrimmedString(fields["email"]) ?? "",
    displayName: readTrimmedString(fields["displayName"]) ?? "",
  };
  const avatarUrl = readTrimmedString(fields["avatarUrl"]);
  if (avatarUrl) user.avatarUrl = avatarUrl;
  return user;
}

/** Whether the key expires within the threshold (three days) or has expired already. */
export function isWorkflowAuthExpiringSoon(
  expiresAt: string | undefined,
  { now = Date.now(), thresholdMs = THREE_DAYS_MS } = {},
): boolean {
  if (!expiresAt) return false;
  // A text that is no date gives NaN, and no comparison with NaN is true.
  return Date.parse(expiresAt) - now <= thresholdMs;
}
