/** What the catalog of AI configurations means: which of them work, what is shown of each, and their order. */
import { formatNumber } from "@orvanta/shared/i18n/page";
import type { ProviderGroup } from "../../server/index.ts";

/** Whether the server can take it for a run now; else it goes on to the next one. */
export function isAiProviderGroupUsable(group: ProviderGroup): boolean {
  const { status, apiKeyEnabled, subscriptionType } = group;
  const isPaidFor = subscriptionType !== "subscription" || group.subscription?.status === "active";
  return status === "active" && apiKeyEnabled && isPaidFor;
}

export function isPayAsYouGo({ subscriptionType, apiKeyEnabled }: ProviderGroup): boolean {
  return subscriptionType !== "subscription" && apiKeyEnabled;
}

/** Changes places with the neighbour above (-1) or below (1), if there is one. */
export function moveProviderGroup(groupIds: string[], groupId: string, offset: -1 | 1): string[] {
  const place = groupIds.indexOf(groupId);
  const neighbour = groupIds[place + offset];
  if (place < 0 || neighbour === undefined) return groupIds;
  return groupIds.with(place, neighbour).with(place + offset, groupId);
}

/** In per cent. A limit of 0 is used up by the first cent. */
export function measureQuota(limit: number, usage: number): number {
  if (limit <= 0) return usage > 0 ? 100 : 0;
  return Math.round(Math.min(Math.max((usage / limit) * 100, 0), 100));
}

export function formatUsd(value: number): string {
  return formatNumber(value, { style: "currency", currency: "USD" });
}

/** Where the server's own pages manage the configurations; none for an address that no browser opens. */
export function buildSystemAiSettingsUrl(serverUrl: string): string | undefined {
  const url = URL.parse(serverUrl.trim());
  if (url?.protocol !== "http:" && url?.protocol !== "https:") return undefined;
  url.pathname = "/settings/ai";
  url.search = "";
  url.hash = "";
  return url.href;
}
