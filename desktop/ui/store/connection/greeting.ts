/** How the page greets the server anew: whether it is there, and who it takes the user for. */
import type { WorkflowAuthUser } from "@orvanta/shared/auth-config";
import { readFilledString } from "@orvanta/shared/json";
import {
  apiClient,
  validateServerReachability,
  type Account,
  type ConnectionCheck,
} from "../../server/index.ts";
import { useDesktopStore } from "../record/index.ts";

export interface KnownAccount {
  /** As they present themselves. */
  profile?: WorkflowAuthUser;
  /** The same, else as the key names them. */
  user?: WorkflowAuthUser;
  apiKeyId?: string;
  expiresAt?: string;
}

type Greeting =
  /** The account is empty when the server knows nobody by the key; there is none when nobody answers. */
  { ok: true; account?: KnownAccount } | Extract<ConnectionCheck, { ok: false }>;

/** `check` tells whether the server is there, or more. Without a key it knows nobody. */
export async function greetServer(check = validateServerReachability): Promise<Greeting> {
  const answer = await check();
  if (!answer.ok) return answer;
  const { apiKey } = useDesktopStore.getState().connection;
  return { ok: true, account: apiKey.trim() ? await readAccount() : {} };
}

async function readAccount(): Promise<KnownAccount | undefined> {
  const { errCode, data } = await apiClient.getMe();
  if (errCode === -1) return undefined;
  const { profile, principal }: Account = (errCode === 0 && data) || {};
  return {
    profile: readConnectionProfile(profile),
    user: readConnectionProfile(profile) ?? readPrincipalConnectionUser(principal),
    apiKeyId: readFilledString(principal?.apiKeyId),
    expiresAt: readFilledString(principal?.expiresAt),
  };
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
