import type { WorkflowAuthUser } from "@orvanta/shared/auth-config";
import type { ProjectSource } from "../projects/index.ts";

export interface ConnectionState {
  /** "remote" once a server was reached for something that needs it. */
  mode: "local" | "remote";
  serverUrl: string;
  apiKey: string;
  /** The server's id of that key, which is learned from the account. */
  apiKeyId?: string;
  expiresAt?: string;
  user?: WorkflowAuthUser;
  /** Grows with every change of identity; answers that belong to an earlier one are dropped. */
  dataCacheGeneration: number;
  /**
   * The server and the user whose data is shown. It outlives a key that the server no longer takes: what was
   * open, and what was typed there, waits until the same user is back, or gives way to another one.
   */
  dataOwner?: string;
  /** Whether the server answers, not whether anybody is signed in. "idle" while nobody has asked. */
  status: "idle" | "connected" | "error";
}

export function normalizeConnectionServerUrl(address: string): string {
  return address.trim().replace(/\/+$/, "");
}

/** Whether somebody is signed in, as far as the page knows. */
export function isAuthenticatedConnection({ serverUrl, user, apiKey }: ConnectionState): boolean {
  return serverUrl.trim() !== "" && user !== undefined && apiKey.trim() !== "";
}

/** Whether the page may speak for the user on a server that something here belongs to. */
export function isSignedInTo(connection: ConnectionState, serverUrl: string): boolean {
  return (
    isAuthenticatedConnection(connection) &&
    normalizeConnectionServerUrl(connection.serverUrl) === normalizeConnectionServerUrl(serverUrl)
  );
}

export function canAttemptRemoteServerAuth({ apiKey }: ConnectionState): boolean {
  return apiKey.trim() !== "";
}

export function isWorkspaceConnectionActive(
  connection: ConnectionState,
  workspaceId: ProjectSource,
  hasHost: boolean,
): boolean {
  if (workspaceId === "local") return hasHost;
  const { status, mode } = connection;
  return status === "connected" && mode === "remote" && isAuthenticatedConnection(connection);
}

/** Whether the server shows other data from now on: another server, another key or another user. */
export function hasConnectionDataIdentityChanged(
  previous: ConnectionState,
  next: ConnectionState,
): boolean {
  return readIdentity(previous) !== readIdentity(next);
}

function readIdentity({ mode, serverUrl, apiKey, apiKeyId, user }: ConnectionState): string {
  const address = normalizeConnectionServerUrl(serverUrl);
  return JSON.stringify([mode, address, apiKey.trim(), apiKeyId?.trim() ?? "", user?.userId ?? ""]);
}

/** A field that the patch holds as undefined becomes absent. */
export function mergeConnectionState(
  current: ConnectionState,
  patch: Partial<ConnectionState>,
): ConnectionState {
  const merged = { ...current, ...patch };
  const change = hasConnectionDataIdentityChanged(current, merged) ? 1 : 0;
  const dataCacheGeneration = current.dataCacheGeneration + change;
  const dataOwner = readDataOwner(current, merged, patch.dataOwner);
  return { ...merged, dataCacheGeneration, dataOwner };
}

/** `named` is the owner of a connection that comes back. */
function readDataOwner(
  current: ConnectionState,
  next: ConnectionState,
  named: string | undefined,
): string | undefined {
  if (next.mode === "local") return undefined; // As after signing out.
  const hasOtherKey = next.apiKey.trim() !== "" && !isSameKey(current, next);
  // A key has one user, whatever the server calls them.
  if (!hasOtherKey && isSameServer(current, next) && current.dataOwner) return current.dataOwner;
  if (!next.user) return named;
  return `${normalizeConnectionServerUrl(next.serverUrl)} ${next.user.userId}`;
}

/** Whether the server still shows the same user's data, whichever key they come with. */
export function isSameDataOwner(before: ConnectionState, now: ConnectionState): boolean {
  if (before === now) return true;
  // Who has the key may have been learned since.
  if (before.dataOwner === undefined) return isSameServer(before, now) && isSameKey(before, now);
  return before.dataOwner === now.dataOwner;
}

function isSameServer(before: ConnectionState, now: ConnectionState): boolean {
  return (
    normalizeConnectionServerUrl(before.serverUrl) === normalizeConnectionServerUrl(now.serverUrl)
  );
}

function isSameKey(before: ConnectionState, now: ConnectionState): boolean {
  return before.apiKey.trim() === now.apiKey.trim();
}
