/** What a report tells the conversation that asked for the run. */
import { isRecord, readTrimmedString } from "../../json/index.ts";
import { readReportPayload } from "./status.ts";
import { normalizeTokenUsageAggregate } from "./token-usage.ts";
import type { TokenUsageAggregate } from "orvanta";
import type { RunReport } from "../types.ts";

export function readReportConversationId(report?: RunReport | null): string | undefined {
  const { output } = readReportPayload(report);
  const ids = [report?.conversationId, isRecord(output) ? output.conversationId : undefined];
  // The report's own id comes before the one in its output. A candidate that yields no trimmed
  // text is passed over, but the chosen id is returned as it was written, spaces included.
  return ids.find((id): id is string => readTrimmedString(id) !== undefined);
}

export function readReportConversationTitle(report?: RunReport | null): string | undefined {
  return readTrimmedString(report?.conversationTitle);
}

/**
 * Only the run's totals are read; the display flag beside them has no influence here.
 */
export function readReportTokenUsage(report?: RunReport | null): TokenUsageAggregate | undefined {
  return normalizeTokenUsageAggregate(report?.tokenUsage?.run);
}
