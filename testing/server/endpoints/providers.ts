/** The AI configurations of an account, in every state that they may be in. */
import type { ProviderCatalog, ProviderGroup } from "../../../desktop/ui/server/index.ts";
import { ApiFailure, type Endpoint } from "../endpoint.ts";
import type { ServerState } from "../state.ts";
import { readOwnKey } from "./account.ts";

/** Saving an order that begins with it answers something else than the catalog. */
const CONFUSING_PROVIDER = "confusing";

/**
 * 86,400,000 milliseconds.
 */
const DAY_MS = 24 * 60 * 60_000;

/**
 * The entries differ on purpose in what a client must cope with: a week used beyond its limit
 * (41.25 of 40), a month without a limit, a subscription without details, an empty platform and a
 * disabled group. The expiry is worked out once, when the module loads, so it doesn't move while
 * the server runs.
 */
const GROUPS: ProviderGroup[] = [
  {
    groupId: "studio",
    name: "Studio plan",
    platform: "openai",
    subscriptionType: "subscription",
    status: "active",
    apiKeyEnabled: true,
    subscription: {
      status: "active",
      expiresAt: new Date(Date.now() + 40 * DAY_MS).toISOString(),
      dailyLimitUsd: 12,
      dailyUsageUsd: 3.4,
      dailyRemainingUsd: 8.6,
      weeklyLimitUsd: 40,
      weeklyUsageUsd: 41.25,
      monthlyLimitUsd: null,
      monthlyUsageUsd: 96.1,
    },
  },
  {
    groupId: "by-use",
    name: "By use",
    platform: "anthropic",
    subscriptionType: "standard",
    status: "active",
    apiKeyEnabled: true,
    balanceUsage: { todayUsd: 0.42, last30DaysUsd: 18.07, totalUsd: 1204.5 },
  },
  {
    groupId: "resting",
    name: "Resting plan",
    platform: "",
    subscriptionType: "subscription",
    status: "active",
    apiKeyEnabled: true,
  },
  {
    groupId: CONFUSING_PROVIDER,
    name: "Confusing",
    platform: "stand-in",
    subscriptionType: "standard",
    status: "disabled",
    apiKeyEnabled: false,
  },
];

export const listProviders: Endpoint<ProviderCatalog> = ({ request, state }) =>
  readCatalog(state, readOwnKey({ request, state }).userId);

export const orderProviders: Endpoint = async ({ request, state }) => {
  const { userId } = readOwnKey({ request, state });
  const { groupIds } = (await request.json()) as { groupIds: string[] };
  // Only the first place counts, and this comes before the check and the saving. So even an
  // incomplete list gets this answer, and the earlier order stays.
  if (groupIds[0] === CONFUSING_PROVIDER) return { saved: true };
  const known = GROUPS.map(({ groupId }) => groupId);
  // Sorting both lists makes the comparison blind to order but not to missing, unknown or repeated
  // ids: "studio" twice in place of "by-use" gives another text. `toSorted` copies, so the order
  // that was sent is still there to be saved.
  if (groupIds.toSorted().join() !== known.toSorted().join()) {
    throw new ApiFailure(400, "The order must name every configuration once.");
  }
  state.providerOrders.set(userId, groupIds);
  return readCatalog(state, userId);
};

/**
 * An account that has saved no order gets the order of `GROUPS`. The `!` relies on
 * `orderProviders` having let only known ids through; an id removed from `GROUPS` would leave a
 * hole in a saved order.
 */
function readCatalog(state: ServerState, userId: string): ProviderCatalog {
  const order = state.providerOrders.get(userId);
  const groups = order?.map((id) => GROUPS.find(({ groupId }) => groupId === id)!) ?? GROUPS;
  return { balance: 27.5, groups };
}
