/** Who the server takes the user for. */
import type { WorkflowAuthUser } from "@orvanta/shared/auth-config";
import { isRecord, readFilledString, readNumber } from "@orvanta/shared/json";
import { apiClient, type Account, type ApiClient, type Cancellable } from "../../server/index.ts";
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

/** Whose key the client has. */
export async function readAccount(
  client: ApiClient = apiClient,
  options: Cancellable = {},
): Promise<AccountAnswer> {
  if (!client.token.trim()) return { status: "refused" };
  const { errCode, data } = await client.getMe(options);
  if (errCode !== 0 && errCode !== 401) return { status: "not reached" };
  const { profile: presented, principal }: Account = (errCode === 0 && data) || {};
  const profile = readAccountUser(presented);
  const user = profile ?? readAccountUser(principal);
  if (!user) return { status: "refused" };
  const apiKeyId = readFilledString(principal?.apiKeyId);
  const expiresAt = readFilledString(principal?.expiresAt);
  return { status: "known", account: { profile, user, apiKeyId, expiresAt } };
}

/** Nothing without an id, which some servers number. Who has no name goes by their address. */
export function readAccountUser(fields: unknown): WorkflowAuthUser | undefined {
  if (!isRecord(fields)) return undefined;
  const { userId: id } = fields;
  const userId = readFilledString(id) ?? readNumber(id)?.toString();
  if (!userId) return undefined;
  const email = readFilledString(fields.email) ?? "";
  const displayName = readFilledString(fields.displayName) ?? (email || userId);
  const avatarUrl = readFilledString(fields.avatarUrl);
  return { userId, email, displayName, ...(avatarUrl && { avatarUrl }) };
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
