import { apiClient, validateServerReachability } from "../../server/index.ts";
import { createErrorOutput } from "../record/output.ts";
import { dismissError, useDesktopStore } from "../record/index.ts";
import { loadOpenProject } from "../projects/index.ts";
import { readAccount } from "./account.ts";
import { setConnection } from "./connection-patch.ts";
import { keepSignIn } from "./kept-sign-in.ts";
import { refreshServerProjects } from "./project-lists.ts";
import { createLoginRequiredOutput, noteConnection } from "./server-access.ts";

/**
 * Asks the server whether it is there, and who the user is. False when there is no server or it doesn't
 * answer; a quiet check doesn't say so once more.
 */
export async function revalidateConnection({ isQuiet = false } = {}): Promise<boolean> {
  const server = noteConnection();
  const { mode, apiKeyId } = useDesktopStore.getState().connection;
  if (!server.serverUrl) {
    const isAsked = mode === "remote";
    setConnection({ status: "idle" }, isAsked ? { output: createLoginRequiredOutput() } : {});
    return false;
  }
  apiClient.configure(server.serverUrl, server.apiKey);
  setConnection({ status: "idle" });
  const check = await validateServerReachability();
  if (!server.isCurrent()) return true;
  if (!check.ok) {
    const output = createErrorOutput(check.message);
    setConnection({ status: "error" }, isQuiet ? {} : { output });
    return false;
  }
  const account = await readAccount();
  if (!server.isCurrent()) return true;
  if (!account?.user) {
    const learned = account && { apiKeyId: account.apiKeyId ?? apiKeyId };
    setConnection({ status: "connected", user: undefined, ...learned });
    return true;
  }
  setConnection({
    status: "connected",
    apiKeyId: account.apiKeyId ?? apiKeyId,
    user: account.user,
  });
  dismissError();
  await keepSignIn();
  // Both may have been lost while the server was away.
  await refreshServerProjects();
  if (useDesktopStore.getState().selectedProjectSource === "server") await loadOpenProject();
  return true;
}

let isInDoubt = false;

/** For when a request got no answer: from then on the status tells whether the server is there. */
export async function checkServerLoss(): Promise<void> {
  const server = noteConnection();
  if (isInDoubt || useDesktopStore.getState().connection.status !== "connected") return;
  isInDoubt = true;
  const check = await validateServerReachability();
  isInDoubt = false;
  if (!check.ok && server.isCurrent()) setConnection({ status: "error" });
}
