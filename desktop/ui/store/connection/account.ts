/** Who the server takes the user for. */
import type { WorkflowAuthUser } from "@orvanta/shared/auth-config";
import { readFilledString } from "@orvanta/shared/json";
import { apiClient, type Account } from "../../server/index.ts";

export interface KnownAccount {
  /** As they present themselves. */
  profile?: WorkflowAuthUser;
  /** The same, else as the key names them. */
  user?: WorkflowAuthUser;
  apiKeyId?: string;
  expiresAt?: string;
}

/** Empty when the server knows nobody by that key; none when nobody answers. */
export async function readAccount(): Promise<KnownAccount | undefined> {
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
