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
  return { ...merged, dataCacheGeneration, dataOwner: readDataOwner(current, merged) };
}

function readDataOwner(current: ConnectionState, next: ConnectionState): string | undefined {
  if (next.mode === "local") return undefined; // As after signing out.
  const address = normalizeConnectionServerUrl(next.serverUrl);
  if (next.user) return `${address} ${next.user.userId}`;
  return address === normalizeConnectionServerUrl(current.serverUrl)
    ? current.dataOwner
    : undefined;
}
