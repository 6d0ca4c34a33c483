import { i18n } from "@orvanta/shared/i18n";
import type { ConnectionInfo } from "../../../host/bridge/index.ts";
import { apiClient, validateServerReachability } from "../../server/index.ts";
import { createErrorOutput } from "../record/output.ts";
import { showError } from "../record/index.ts";
import { readAccount } from "./account.ts";
import { setConnection } from "./connection-patch.ts";
import { noteKeptKey, storeSignIn } from "./kept-sign-in.ts";
import { checkServerLoss } from "./revalidate.ts";
import { createLoginRequiredOutput } from "./server-access.ts";

/** Takes over the connection that the host holds, when the page starts. The answer is what is wrong with it. */
export async function startConnection(info: ConnectionInfo): Promise<string | undefined> {
  const { mode, serverUrl, apiKey, expiresAt, user } = info;
  setConnection({ mode, serverUrl, apiKey, expiresAt, user, status: "idle" });
  apiClient.configure(serverUrl, apiKey);
  apiClient.onUnanswered = () => void checkServerLoss();
  noteKeptKey(apiKey);
  if (!serverUrl.trim()) {
    if (mode === "local") return undefined;
    setConnection({ status: "error" }, { output: createLoginRequiredOutput() });
    return readLoginRequiredMessage();
  }
  const check = await validateServerReachability();
  if (!check.ok) {
    const output = createErrorOutput(check.message);
    setConnection({ status: "error" }, mode === "local" ? { output } : {});
    return check.message;
  }
  if (mode === "local" || !apiKey.trim()) {
    setConnection({ status: "connected", user: undefined });
    return undefined;
  }
  return recogniseUser(expiresAt);
}

async function recogniseUser(storedExpiry?: string): Promise<string | undefined> {
  const account = await readAccount();
  const { user, apiKeyId, expiresAt = storedExpiry } = account ?? {};
  const output = user ? {} : { output: createLoginRequiredOutput() };
  setConnection({ status: "connected", user, apiKeyId, expiresAt }, output);
  if (!user) return readLoginRequiredMessage();
  try {
    await storeSignIn();
  } catch (error) {
    // The host still holds the sign-in of the last time, with which everything works.
    showError(error);
  }
  return undefined;
}

function readLoginRequiredMessage(): string {
  return i18n.t("loginRequired", { ns: "desktop" });
}
