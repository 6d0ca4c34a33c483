/** Signing in to the server with a password, and out again. */
import type { WorkflowAuthSource, WorkflowAuthUser } from "@orvanta/shared/auth-config";
import { translateDesktop, translateOrvantaError, type MessageKey } from "@orvanta/shared/i18n";
import { readFilledString } from "@orvanta/shared/json";
import { isAuthenticatedConnection, type ConnectionState } from "../../model/connection/index.ts";
import { createApiClient, validateApiConnection } from "../../server/index.ts";
import {
  askToSignIn,
  greetServer,
  readAccountUser,
  setConnection,
  storeSignIn,
} from "../connection/index.ts";
import {
  loadOpenProject,
  loadWorkflows,
  refreshServerProjects,
  setActiveWorkspaceId,
} from "../projects/index.ts";
import { dismissError, showError, useDesktopStore } from "../record/index.ts";
import { createServerWait } from "../record/server-wait.ts";

const [beginSignIn, leaveSignIn] = createServerWait();
export { leaveSignIn };

/** `message` is for the user, in their language. */
export type RemoteLoginResult =
  { ok: true; user: WorkflowAuthUser } | { ok: false; message: string };

export interface RemoteLoginOptions {
  serverUrl: string;
  apiKey: string;
  expiresAt?: string;
  apiKeyId?: string;
  source?: WorkflowAuthSource;
  /** Stands in when the server doesn't tell who the key belongs to. */
  fallbackUser?: WorkflowAuthUser;
  /** Of the action which this is a part of. */
  signal?: AbortSignal;
}

const fail = (key: MessageKey<"desktop">): RemoteLoginResult => ({
  ok: false,
  message: translateDesktop(key),
});

/** The user may leave it until the host stores the new key. */
export async function completePasswordLogin({
  serverUrl,
  email,
  password,
}: {
  serverUrl: string;
  email: string;
  password: string;
}): Promise<RemoteLoginResult> {
  const address = serverUrl.trim();
  if (!address) return fail("loginRequired");
  const signal = beginSignIn();
  const answer = await createApiClient(address).loginWithPassword({ email, password }, { signal });
  const { errCode, errMessage, data } = answer;
  if (errCode !== 0 || data?.authenticated !== true) {
    return errMessage ? { ok: false, message: errMessage } : fail("loginInvalidCredentials");
  }
  const accessToken = readFilledString(data.accessToken);
  if (!accessToken) return fail("loginNoApiKeyReturned");
  return completeRemoteLogin({
    serverUrl: address,
    apiKey: accessToken,
    expiresAt: readFilledString(data.expiresAt),
    apiKeyId: readFilledString(data.apiKey?.id),
    source: "password",
    fallbackUser: readAccountUser(data.user),
    signal,
  });
}

/**
 * Takes a new key into use: for the page as soon as its user is known, and then for the host. Until then the page
 * works on with the one before, whose user may be another.
 */
export async function completeRemoteLogin(options: RemoteLoginOptions): Promise<RemoteLoginResult> {
  const { expiresAt, apiKeyId, source, fallbackUser, signal = beginSignIn() } = options;
  const serverUrl = options.serverUrl.trim();
  const apiKey = options.apiKey.trim();
  if (!serverUrl || !apiKey) return fail("loginRequired");
  if (!window.orvantaDesktop) return fail("localWorkspaceDesktopAppOnly");

  const client = createApiClient(serverUrl, apiKey);
  const greeting = await greetServer({ client, check: validateApiConnection, signal });
  if (signal.aborted) return fail("requestCancelled");
  const signIn = { mode: "remote", serverUrl, apiKey, expiresAt } as const;
  const previous = useDesktopStore.getState().connection;
  if (!greeting.ok) {
    // It has gone in the middle of the sign-in, which goes on when it is back. Nobody else has to leave for that.
    const canWait = fallbackUser && !greeting.isRefused && !previous.user;
    if (canWait) setConnection({ ...signIn, apiKeyId, user: fallbackUser, status: "error" });
    return greeting;
  }
  const account = greeting.answer.status === "known" ? greeting.answer.account : undefined;
  const user = account?.profile ?? fallbackUser;
  if (!user) return fail("loginRequired");
  setConnection({
    ...signIn,
    expiresAt: account?.expiresAt ?? expiresAt,
    apiKeyId: account?.apiKeyId ?? apiKeyId,
    user,
    status: "connected",
  });
  try {
    await storeSignIn(source);
  } catch (error) {
    await restoreConnection(previous);
    return { ok: false, message: translateOrvantaError(error) };
  }
  dismissError();
  setActiveWorkspaceId("local");
  // What could not be read without them.
  if (useDesktopStore.getState().selectedProjectSource === "server") void loadOpenProject();
  return { ok: true, user };
}

const SIGNED_OUT = { apiKey: "", apiKeyId: undefined, user: undefined, expiresAt: undefined };

/** Forgets the key here and gives it up on the server, whose address stays for the next sign-in. */
export async function logoutRemoteAccount(): Promise<void> {
  const previous = useDesktopStore.getState().connection;
  const serverUrl = previous.serverUrl.trim();
  setConnection({ ...SIGNED_OUT, mode: "local", serverUrl, status: "idle" });
  try {
    await window.orvantaDesktop?.setConnectionInfo({ mode: "local" });
  } catch (error) {
    await restoreConnection(previous);
    showError(error);
    return;
  }
  askToSignIn();
  // Nobody waits for a server that is away. It keeps the key until that expires.
  void giveUpKey(previous);
  await loadWorkflows({ selectDefault: false });
}

async function giveUpKey({ serverUrl, apiKey, apiKeyId = "" }: ConnectionState): Promise<void> {
  if (!serverUrl.trim()) return;
  const client = createApiClient(serverUrl, apiKey);
  if (apiKey.trim() && apiKeyId.trim()) await client.revokeApiKey(apiKeyId.trim());
  await client.logout();
}

/** For a change that the host could not store. */
async function restoreConnection(previous: ConnectionState): Promise<void> {
  setConnection({ ...SIGNED_OUT, ...previous });
  if (isAuthenticatedConnection(previous)) await refreshServerProjects();
}
