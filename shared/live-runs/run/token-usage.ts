/*
 * Turns a token usage of unknown shape into whole counts that are never negative, or into
 * undefined where it holds no total.
 */
import type { TokenUsageAggregate } from "orvanta";
import { isRecord, readNumber } from "../../json/index.ts";

/** A usage without any token is none. */
export function normalizeTokenUsageAggregate(value: unknown): TokenUsageAggregate | undefined {
  if (!isRecord(value)) return undefined;
  const totalTokens = normalizeTokenCount(value.totalTokens);
  // The total alone decides and is not summed from its parts: 5 input tokens without `totalTokens`
  // still give undefined.
  if (totalTokens === 0) return undefined;
  return {
    inputTokens: normalizeTokenCount(value.inputTokens),
    outputTokens: normalizeTokenCount(value.outputTokens),
    totalTokens,
    reasoningTokens: normalizeTokenCount(value.reasoningTokens),
    cachedInputTokens: normalizeTokenCount(value.cachedInputTokens),
    cacheCreationTokens: normalizeTokenCount(value.cacheCreationTokens),
    calls: normalizeTokenCount(value.calls),
    ...(typeof value.updatedAt === "string" && { updatedAt: value.updatedAt }),
  };
}

export function normalizeTokenCount(value: unknown): number {
  // A number read as 2.9 counts as 2, and -3 as 0.
  return Math.max(0, Math.floor(readNumber(value) ?? 0));
}
