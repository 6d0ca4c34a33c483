/*
 * Starts, extends and rereads token totals. A stored value is read first, an empty total takes its
 * place when that gives undefined, and then the counts of one call are added.
 */
import { isRecord } from "@orvanta/shared/json";

import { TOKEN_COUNTS } from "./counts.ts";
import type { TokenUsageAggregate, TokenUsageCounts } from "./types.ts";

export function createEmptyTokenUsageAggregate(): TokenUsageAggregate {
  return {
    inputTokens: 0,
    outputTokens: 0,
    totalTokens: 0,
    reasoningTokens: 0,
    cachedInputTokens: 0,
    cacheCreationTokens: 0,
    calls: 0,
  };
}

export function addTokenUsageAggregate(
  aggregate: TokenUsageAggregate,
  counts: TokenUsageCounts,
  updatedAt = new Date().toISOString(),
): TokenUsageAggregate {
  // The sum is a copy, so a total that was handed out earlier doesn't change.
  const sum = { ...aggregate, calls: aggregate.calls + 1, updatedAt };
  for (const count of TOKEN_COUNTS) sum[count] += counts[count];
  return sum;
}

/** Nothing when the value has not the form of a total; counting then starts anew. */
export function readStoredTokenUsageAggregate(value: unknown): TokenUsageAggregate | undefined {
  if (!isRecord(value)) return undefined;
  // Totals of older versions lack it.
  const cacheCreationTokens = Number.isFinite(value.cacheCreationTokens)
    ? value.cacheCreationTokens
    : 0;
  const aggregate = { ...value, cacheCreationTokens } as TokenUsageAggregate;
  // One bad field rejects the whole total: `calls: "2"` is a string, not a finite number. A
  // missing `updatedAt` is fine, since an empty total has none.
  const isValid =
    [...TOKEN_COUNTS, "calls" as const].every((field) => Number.isFinite(aggregate[field])) &&
    (aggregate.updatedAt === undefined || typeof aggregate.updatedAt === "string");
  return isValid ? aggregate : undefined;
}
