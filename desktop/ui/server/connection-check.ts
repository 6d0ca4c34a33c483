/** Whether a server can be used, and if not, why. */
import { translateDesktop } from "@orvanta/shared/i18n";
import { apiClient, type ApiClient } from "./api-client.ts";

export type ConnectionCheck = { ok: true } | { ok: false; message: string };

export async function validateServerReachability(
  client: ApiClient = apiClient,
): Promise<ConnectionCheck> {
  if (await client.health()) return { ok: true };
  return { ok: false, message: translateDesktop("serverConnectionFailed") };
}

/** For a sign-in: a key that may not list projects is good for other things. */
export async function validateApiConnection(): Promise<ConnectionCheck> {
  return checkKey(apiClient, { needsProjects: false });
}

/** Before something is done with the server's projects. */
export async function validateApiConnectionWithClient(client: ApiClient): Promise<ConnectionCheck> {
  return checkKey(client, { needsProjects: true });
}

async function checkKey(
  client: ApiClient,
  { needsProjects }: { needsProjects: boolean },
): Promise<ConnectionCheck> {
  const reached = await validateServerReachability(client);
  if (!reached.ok) return reached;
  const { errCode, errMessage } = await client.listWorkflows();
  switch (errCode) {
    case 0:
      return { ok: true };
    case 401:
      return { ok: false, message: translateDesktop("loginStateInvalid") };
    case 403:
      if (!needsProjects) return { ok: true };
      return { ok: false, message: translateDesktop("permissionDenied") };
    default:
      return { ok: false, message: errMessage };
  }
}
