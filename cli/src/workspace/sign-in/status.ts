import {
  clearCliAuthConfig,
  isWorkflowAuthExpiringSoon,
  readCliAuthConfig,
} from "@orvanta/shared/auth-config";
import { printApiResponse } from "../server/response.ts";

/** Forgets the key on this machine; the server keeps it until it expires. */
export async function commandLogout(): Promise<void> {
  await clearCliAuthConfig();
  printApiResponse({ errCode: 0, errMessage: "", data: { loggedIn: false } });
}

/** Tells what is saved, whatever options and variables say. */
export async function commandStatus(): Promise<void> {
  const { serverUrl, apiKey, user, expiresAt, source = null } = await readCliAuthConfig();
  const data = {
    loggedIn: serverUrl !== "" && apiKey !== "",
    serverUrl,
    user,
    expiresAt,
    expiringSoon: isWorkflowAuthExpiringSoon(expiresAt),
    source,
  };
  printApiResponse({ errCode: 0, errMessage: "", data });
}
