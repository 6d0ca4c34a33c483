/** Whether a server can be used, and if not, why. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { apiClient, type ApiClient } from "./api-client.ts";
import type { Cancellable } from "./endpoints/index.ts";

export type ConnectionCheck =
  | { ok: true }
  /** `isRefused` tells that the server takes the key from nobody, or not for its projects. */
  | { ok: false; message: string; isRefused?: boolean };

export async function validateServerReachability(
  client: ApiClient = apiClient,
  options: Cancellable = {},
): Promise<ConnectionCheck> {
  if (await client.health(options)) return { ok: true };
  return { ok: false, message: translateDesktop("serverConnectionFailed") };
}

/** For a sign-in: a key that may not list projects is good for other things. */
export async function validateApiConnection(
  client: ApiClient = apiClient,
  options: Cancellable = {},
): Promise<ConnectionCheck> {
  return checkKey(client, { ...options, needsProjects: false });
}

/** Before something is done with the server's projects. */
export async function validateApiConnectionWithClient(
  client: ApiClient,
  options: Cancellable = {},
): Promise<ConnectionCheck> {
  return checkKey(client, { ...options, needsProjects: true });
}

async function checkKey(
  client: ApiClient,
  { needsProjects, signal }: Cancellable & { needsProjects: boolean },
): Promise<ConnectionCheck> {
  const reached = await validateServerReachability(client, { signal });
  if (!reached.ok) return reached;
  const { errCode, errMessage } = await client.listWorkflows({ signal });
  switch (errCode) {
    case 0:
      return { ok: true };
    case 401:
      return { ok: false, message: translateDesktop("loginStateInvalid"), isRefused: true };
    case 403:
      if (!needsProjects) return { ok: true };
      return { ok: false, message: translateDesktop("permissionDenied") };
    default:
      return { ok: false, message: errMessage };
  }
}
