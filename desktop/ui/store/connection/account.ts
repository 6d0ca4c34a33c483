/** Who the server takes the user for. */
import type { WorkflowAuthUser } from "@orvanta/shared/auth-config";
import { readFilledString } from "@orvanta/shared/json";
import { apiClient, type Account, type Cancellable } from "../../server/index.ts";
import { useDesktopStore } from "../record/index.ts";
import { setConnection } from "./connection-patch.ts";
import { askToSignIn, noteConnection } from "./server-access.ts";

/** Only a refusal signs the user out: a server that fails to answer knows them still, and is asked again. */
export type AccountAnswer =
  | { status: "known"; account: KnownAccount }
  /** The server takes the key from nobody. */
  | { status: "refused" }
  | { status: "not reached" };

export interface KnownAccount {
  /** As they present themselves. */
  profile?: WorkflowAuthUser;
  /** The same, else as the key names them. */
  user: WorkflowAuthUser;
  apiKeyId?: string;
  expiresAt?: string;
}

export async function readAccount(options: Cancellable = {}): Promise<AccountAnswer> {
  const { apiKey } = useDesktopStore.getState().connection;
  if (!apiKey.trim()) return { status: "refused" };
  const { errCode, data } = await apiClient.getMe(options);
  if (errCode !== 0 && errCode !== 401) return { status: "not reached" };
  const { profile: presented, principal }: Account = (errCode === 0 && data) || {};
  const profile = readConnectionProfile(presented);
  const user = profile ?? readPrincipalConnectionUser(principal);
  if (!user) return { status: "refused" };
  const apiKeyId = readFilledString(principal?.apiKeyId);
  const expiresAt = readFilledString(principal?.expiresAt);
  return { status: "known", account: { profile, user, apiKeyId, expiresAt } };
}

function readConnectionProfile(profile: Account["profile"]): WorkflowAuthUser | undefined {
  if (!profile) return undefined;
  const { userId, email, displayName, avatarUrl } = profile;
  return { userId, email, displayName, ...(avatarUrl && { avatarUrl }) };
}

function readPrincipalConnectionUser(
  principal: Account["principal"],
): WorkflowAuthUser | undefined {
  if (!principal?.userId) return undefined;
  const { userId, email = "", displayName } = principal;
  return { userId, email, displayName: displayName || email || userId };
}

let question: Promise<void> | undefined;

/**
 * For when the server has refused the user's key. That may have been for one thing alone, so the account is
 * asked for; when it is refused, too, nobody is signed in any more.
 */
export function checkRefusal(): Promise<void> {
  return (question ??= askForUser().finally(() => (question = undefined)));
}

async function askForUser(): Promise<void> {
  if (!useDesktopStore.getState().connection.user) return;
  const server = noteConnection();
  const { status } = await readAccount();
  if (status !== "refused" || !server.isCurrent()) return;
  setConnection({ user: undefined }, askToSignIn);
}
