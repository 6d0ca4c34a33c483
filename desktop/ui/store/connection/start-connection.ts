import { translateDesktop } from "@orvanta/shared/i18n";
import type { ConnectionInfo } from "../../../host/bridge/index.ts";
import { ServerConnection, validateServerReachability } from "../../server/index.ts";
import { showError } from "../record/index.ts";
import { readAccount } from "./account.ts";
import { setConnection } from "./connection-patch.ts";
import { checkServerLoss } from "./revalidate.ts";
import {
  createLoginRequiredOutput,
  createServerLostOutput,
  noteConnection,
  type NotedConnection,
} from "./server-access.ts";
import { storeSignIn } from "./store-sign-in.ts";

/**
 * Takes over the connection that the host holds, when the page starts. The answer is what is wrong with it.
 * The server may take its time: who signs in or out meanwhile makes all this a thing of the past.
 */
export async function startConnection(info: ConnectionInfo): Promise<string | undefined> {
  const { mode, serverUrl, apiKey, expiresAt, user } = info;
  setConnection({ mode, serverUrl, apiKey, expiresAt, user, status: "idle" });
  const server = noteConnection();
  ServerConnection.onUnanswered = () => void checkServerLoss();
  if (!serverUrl.trim()) {
    if (mode === "local") return undefined;
    setConnection({ status: "error" }, { output: createLoginRequiredOutput() });
    return translateDesktop("loginRequired");
  }
  const check = await validateServerReachability();
  if (!server.isCurrent()) return undefined;
  if (!check.ok) {
    const isLocal = mode === "local";
    setConnection({ status: "error" }, isLocal ? { output: createServerLostOutput() } : {});
    return check.message;
  }
  if (mode === "local" || !apiKey.trim()) {
    setConnection({ status: "connected", user: undefined });
    return undefined;
  }
  return recogniseUser(server, expiresAt);
}

async function recogniseUser(
  server: NotedConnection,
  storedExpiry?: string,
): Promise<string | undefined> {
  const account = await readAccount();
  if (!server.isCurrent()) return undefined;
  if (!account) {
    setConnection({ status: "error" });
    return translateDesktop("serverConnectionFailed");
  }
  const { user, apiKeyId, expiresAt = storedExpiry } = account;
  const output = user ? {} : { output: createLoginRequiredOutput() };
  setConnection({ status: "connected", user, apiKeyId, expiresAt }, output);
  if (!user) return translateDesktop("loginRequired");
  // Where that fails, the host still holds the sign-in of the last time, with which everything works.
  await storeSignIn().catch(showError);
  return undefined;
}
