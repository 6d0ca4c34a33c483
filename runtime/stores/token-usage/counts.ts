/** Reads what a model call has used out of the many shapes in which vendors and libraries tell it. */
import { isRecord } from "@orvanta/shared/json";

import type { TokenUsageCounts, WorkflowTokenUsageReportInput } from "./types.ts";

/** Where a count may stand: under one of these names, else under one of those in the details. */
interface CountNames {
  names: string[];
  details?: [records: string[], names: string[]];
}

const INPUT_DETAILS = ["inputTokenDetails", "input_token_details"];
const OUTPUT_DETAILS = ["outputTokenDetails", "output_token_details"];

const COUNTS: Record<keyof TokenUsageCounts, CountNames> = {
  inputTokens: { names: ["inputTokens", "promptTokens", "input_tokens", "prompt_tokens"] },
  outputTokens: {
    names: ["outputTokens", "completionTokens", "output_tokens", "completion_tokens"],
  },
  totalTokens: { names: ["totalTokens", "total_tokens"] },
  reasoningTokens: {
    names: ["reasoningTokens", "reasoning_tokens"],
    details: [OUTPUT_DETAILS, ["reasoningTokens", "reasoning_tokens"]],
  },
  cachedInputTokens: {
    names: [
      "cachedInputTokens",
      "cached_input_tokens",
      "cachedPromptTokens",
      "cached_prompt_tokens",
      "cache_read_input_tokens",
    ],
    details: [
      INPUT_DETAILS,
      ["cacheReadTokens", "cache_read_tokens", "cachedInputTokens", "cached_input_tokens"],
    ],
  },
  cacheCreationTokens: {
    names: [
      "cacheCreationTokens",
      "cache_creation_tokens",
      "cache_creation_input_tokens",
      "cacheWriteTokens",
      "cache_write_tokens",
    ],
    details: [
      INPUT_DETAILS,
      ["cacheWriteTokens", "cache_write_tokens", "cacheCreationTokens", "cache_creation_tokens"],
    ],
  },
};

export const TOKEN_COUNTS = Object.keys(COUNTS) as (keyof TokenUsageCounts)[];

/** Nothing when the value holds no count at all. */
export function readTokenUsageReportInput(
  value: unknown,
  metadata: WorkflowTokenUsageReportInput = {},
): WorkflowTokenUsageReportInput | undefined {
  if (!isRecord(value)) return undefined;
  const counts: Partial<TokenUsageCounts> = {};
  for (const count of TOKEN_COUNTS) {
    const found = readCount(value, COUNTS[count]);
    if (found !== undefined) counts[count] = found;
  }
  return Object.keys(counts).length > 0 ? { ...metadata, ...counts } : undefined;
}

function readCount(
  value: Record<string, unknown>,
  { names, details }: CountNames,
): number | undefined {
  const found = findNumber(value, names);
  if (found !== undefined || !details) return found;
  const [records, detailNames] = details;
  const record = records.map((name) => value[name]).find(isRecord);
  return record && findNumber(record, detailNames);
}

function findNumber(record: Record<string, unknown>, names: string[]): number | undefined {
  return names.map((name) => record[name]).find(Number.isFinite) as number | undefined;
}

/** Whole counts. The total is what was reported, else what the request and the answer add up to. */
export function normalizeTokenUsage(input: Partial<TokenUsageCounts>): TokenUsageCounts {
  const counts = Object.fromEntries(
    TOKEN_COUNTS.map((count) => [count, toCount(input[count])]),
  ) as unknown as TokenUsageCounts;
  counts.totalTokens ||= counts.inputTokens + counts.outputTokens + counts.reasoningTokens;
  return counts;
}

function toCount(value: unknown): number {
  return Number.isFinite(value) ? Math.max(0, Math.floor(value as number)) : 0;
}
