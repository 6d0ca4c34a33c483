/** What a run has used of its models, as numbers and as texts that are the same in every language. */
import { normalizeTokenCount } from "@orvanta/shared/live-runs";
import type { TokenUsageAggregate } from "orvanta";

/**
 * Null, NaN, infinite and zero totals all count as no usage. Only the total is looked at, not the
 * single counts.
 */
export function hasTokenUsage(usage?: TokenUsageAggregate | null): usage is TokenUsageAggregate {
  return !!usage && Number.isFinite(usage.totalTokens) && usage.totalTokens > 0;
}

/**
 * The locale is fixed, so the language of the page does not change the separators.
 */
const COUNT_FORMAT = new Intl.NumberFormat("en-US", { maximumFractionDigits: 0 });

/**
 * Normalizing comes first: 2500.7 becomes 2,500, while the formatter alone would round it to
 * 2,501.
 */
function formatNumber(value: number): string {
  return COUNT_FORMAT.format(normalizeTokenCount(value));
}

export function formatTokenUsageCompact(usage: TokenUsageAggregate): string {
  return `${formatNumber(usage.totalTokens)} tokens`;
}

/** The badge's label for screen readers. */
export function formatTokenUsageDetails(usage: TokenUsageAggregate): string {
  // The order of the keys is the order in the text, and the keys themselves are its words.
  const counts = {
    total: usage.totalTokens,
    input: usage.inputTokens,
    output: usage.outputTokens,
    reasoning: usage.reasoningTokens,
    cached: usage.cachedInputTokens,
    "cache creation": usage.cacheCreationTokens,
    calls: usage.calls,
  };
  return Object.entries(counts)
    .map(([name, count]) => `${name} ${formatNumber(count)}`)
    .join(" | ");
}

/**
 * The total is not among the rows. Calls are added apart from the others because they are no
 * tokens and must not get that unit.
 */
export function formatTokenUsageTooltipRows(
  usage: TokenUsageAggregate,
): { label: string; value: string }[] {
  const tokens = {
    Input: usage.inputTokens,
    Output: usage.outputTokens,
    Reasoning: usage.reasoningTokens,
    "Cache read": usage.cachedInputTokens,
    "Cache write": usage.cacheCreationTokens,
  };
  return [
    ...Object.entries(tokens).map(([label, count]) => ({
      label,
      value: `${formatNumber(count)} tokens`,
    })),
    { label: "Calls", value: formatNumber(usage.calls) },
  ];
}
