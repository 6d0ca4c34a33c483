import type { WorkflowAuthSource } from "@orvanta/shared/auth-config";
import { limitWait, path, withJson, type Cancellable, type Exchange } from "../exchange.ts";

export interface AccountUser {
  userId: string;
  email: string;
  displayName: string;
}

/** The signed-in user twice: as the key names them, and as they present themselves. */
export interface Account {
  principal?: Partial<AccountUser> & { apiKeyId?: string; expiresAt?: string };
  profile?: AccountUser & { avatarUrl?: string };
}

export interface PasswordLogin {
  email: string;
  password: string;
  source?: WorkflowAuthSource | "desktop";
  clientName?: string;
}

export interface PasswordLoginAnswer {
  authenticated: boolean;
  accessToken?: string;
  expiresAt?: string;
  user?: AccountUser;
  apiKey?: { id: string };
}

/** The AI configurations that pay for the account's runs, through the server's gateway. */
export interface ProviderCatalog {
  /** In US dollars, as every amount here. All groups without a subscription share it. */
  balance: number;
  /** In the order in which the server tries them. */
  groups: ProviderGroup[];
}

export interface ProviderGroup {
  groupId: string;
  name: string;
  /** May be empty. */
  platform: string;
  /** "subscription", else it is paid from the balance. */
  subscriptionType: string;
  status: string;
  apiKeyEnabled: boolean;
  subscription?: ProviderSubscription;
  balanceUsage?: { todayUsd: number; last30DaysUsd: number; totalUsd: number };
}

type QuotaPeriod = "daily" | "weekly" | "monthly";

/** A limit of null is none. */
export type ProviderSubscription = { status: string; expiresAt?: string } & {
  [Limit in `${QuotaPeriod}LimitUsd`]: number | null;
} & {
  [Usage in `${QuotaPeriod}UsageUsd`]: number;
} & {
  [Remaining in `${QuotaPeriod}RemainingUsd`]?: number | null;
};

export const accountEndpoints = {
  requestDeviceFlowStart: (payload: object): Exchange<unknown> => ({
    path: "/api/auth/device/start",
    ...withJson("POST", payload),
    skipAuth: true,
  }),
  requestDeviceFlowToken: (deviceCode: string): Exchange<unknown> => ({
    path: "/api/auth/device/token",
    ...withJson("POST", { deviceCode }),
    skipAuth: true,
  }),
  loginWithPassword: (
    { email, password, source = "desktop", clientName = "Orvanta Desktop login" }: PasswordLogin,
    options: Cancellable = {},
  ): Exchange<PasswordLoginAnswer> => ({
    path: "/api/auth/login",
    ...withJson("POST", { email, password, source, clientName }),
    skipAuth: true,
    signal: limitWait(options),
  }),
  /** A key that is given up at once can't be used until it would expire. */
  revokeApiKey: (apiKeyId: string): Exchange<unknown> => ({
    path: path`/api/auth/api-keys/${apiKeyId}`,
    method: "DELETE",
  }),
  logout: (): Exchange<unknown> => ({ path: "/api/auth/logout", method: "POST" }),
  getMe: (options: Cancellable = {}): Exchange<Account> => ({
    path: "/api/auth/me",
    signal: limitWait(options),
  }),
  /** Sends the changed fields alone. */
  updateMe: (
    changes: { email?: string; displayName?: string },
    { signal }: Cancellable = {},
  ): Exchange<unknown> => ({
    path: "/api/auth/me",
    ...withJson("PATCH", changes),
    signal,
  }),
  uploadMyAvatar: (image: Blob, { signal }: Cancellable = {}): Exchange<{ avatarUrl: string }> => ({
    path: "/api/auth/me/avatar",
    method: "POST",
    body: image,
    signal,
  }),
  getSub2ApiCatalog: ({ signal }: Cancellable = {}): Exchange<ProviderCatalog> => ({
    path: "/api/auth/sub2api/catalog",
    signal,
  }),
  /** The groups in the order in which they are to be used; the answer has the same order. */
  updateSub2ApiProviderPreference: (
    groupIds: ProviderGroup["groupId"][],
    { signal }: Cancellable = {},
  ): Exchange<ProviderCatalog> => ({
    path: "/api/auth/sub2api/provider-preference",
    ...withJson("PUT", { groupIds }),
    signal,
  }),
};
