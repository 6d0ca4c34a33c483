/**
 * Describes token usage on its way from a model call to a total. A report may give just some of
 * the counts, a recorded entry holds all of them along with where they came from, and a total sums
 * up entries.
 */
export interface TokenUsageCounts {
  inputTokens: number;
  outputTokens: number;
  totalTokens: number;
  reasoningTokens: number;
  cachedInputTokens: number;
  cacheCreationTokens: number;
}

/** A total over recorded calls; `updatedAt` is the time of the last one. */
export interface TokenUsageAggregate extends TokenUsageCounts {
  calls: number;
  updatedAt?: string;
}

export interface WorkflowTokenUsageReportInput extends Partial<TokenUsageCounts> {
  nodeName?: string;
  providerName?: string;
  modelId?: string;
  metadata?: Record<string, unknown>;
}

export interface TokenUsageEntry extends TokenUsageCounts {
  id: string;
  workflowName: string;
  runId: string;
  conversationId?: string;
  /**
   * Starts at 1 in a new run and goes on from the earlier total in a resumed one.
   */
  sequence: number;
  createdAt: string;
  nodeName?: string;
  providerName?: string;
  modelId?: string;
  metadata?: Record<string, unknown>;
}

export interface WorkflowTokenUsageContext {
  enabled: boolean;
  display: boolean;
  /**
   * Gives undefined when counting is off or the call used no tokens.
   */
  report(input: WorkflowTokenUsageReportInput): Promise<TokenUsageEntry | undefined>;
  getRunUsage(): TokenUsageAggregate;
}
