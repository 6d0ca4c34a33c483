import { translateDesktop } from "@orvanta/shared/i18n";
import type { ConnectionInfo } from "../../../host/bridge/index.ts";
import { ServerConnection } from "../../server/index.ts";
import {
  type AccountAnswer,
  askToSignIn,
  checkRefusal,
  greetServer,
  noteConnection,
  setConnection,
  showServerLost,
  storeSignIn,
} from "../connection/index.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { checkServerLoss } from "./revalidate.ts";

/**
 * Takes over the connection that the host holds, when the page starts. The answer is what is wrong with it.
 * The server may take its time: who signs in or out meanwhile makes all this a thing of the past.
 */
export async function startConnection(info: ConnectionInfo): Promise<string | undefined> {
  const { mode, serverUrl, apiKey, expiresAt, user } = info;
  setConnection({ mode, serverUrl, apiKey, expiresAt, user, status: "idle" });
  const server = noteConnection();
  ServerConnection.onUnanswered = () => void checkServerLoss();
  ServerConnection.onRefused = (key) => {
    // Others are refused when they are given up, or before they were ever taken into use.
    if (key === useDesktopStore.getState().connection.apiKey) void checkRefusal();
  };
  if (!serverUrl.trim()) {
    if (mode === "local") return undefined;
    setConnection({ status: "error" }, askToSignIn);
    return translateDesktop("loginRequired");
  }
  const greeting = await greetServer();
  if (!server.isCurrent()) return undefined;
  if (!greeting.ok) {
    setConnection({ status: "error" }, mode === "local" ? showServerLost : undefined);
    return greeting.message;
  }
  if (mode === "local" || !apiKey.trim()) {
    setConnection({ status: "connected", user: undefined });
    return undefined;
  }
  return recogniseUser(greeting.answer, expiresAt);
}

async function recogniseUser(
  answer: AccountAnswer,
  storedExpiry?: string,
): Promise<string | undefined> {
  if (answer.status === "not reached") {
    setConnection({ status: "error" });
    return translateDesktop("serverConnectionFailed");
  }
  if (answer.status === "refused") {
    setConnection({ status: "connected", user: undefined }, askToSignIn);
    return translateDesktop("loginRequired");
  }
  const { user, apiKeyId, expiresAt = storedExpiry } = answer.account;
  setConnection({ status: "connected", user, apiKeyId, expiresAt });
  // Where that fails, the host still holds the sign-in of the last time, with which everything works.
  await storeSignIn().catch(showError);
  return undefined;
}
