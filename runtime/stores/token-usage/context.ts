import { isRecord, readTrimmedString } from "@orvanta/shared/json";

import type { WorkflowKVContext, WorkflowKVNamespace } from "../key-values/types.ts";
import {
  addTokenUsageAggregate,
  createEmptyTokenUsageAggregate,
  readStoredTokenUsageAggregate,
} from "./aggregate.ts";
import { normalizeTokenUsage } from "./counts.ts";
import type { TokenUsageAggregate, TokenUsageEntry, WorkflowTokenUsageContext } from "./types.ts";

export const TOKEN_USAGE_TOTAL_KEY = "tokenUsage.total";
export const TOKEN_USAGE_ENTRY_KEY_PREFIX = "tokenUsage.entry.";

export interface WorkflowTokenUsageContextOptions {
  /** The executor's setting. Nothing is counted unless it says so. */
  definition?: { enabled: boolean; display?: boolean };
  kv: WorkflowKVContext;
  workflowName: string;
  runId: string;
  conversationId?: string;
  /** The total of a run that goes on after an answer. */
  earlierUsage?: unknown;
  /** Told the run's total after each recorded call. */
  onUpdate?(usage: TokenUsageAggregate): unknown;
}

/**
 * Counts the tokens of a run's model calls. The run's own total is kept in memory. Those of all runs
 * of everything, of the workflow and of the conversation are kept in the store, where many processes
 * add to them at once.
 */
export function createWorkflowTokenUsageContext(
  options: WorkflowTokenUsageContextOptions,
): WorkflowTokenUsageContext {
  const { definition, kv, workflowName, runId, conversationId, onUpdate } = options;
  if (definition?.enabled !== true) return createDisabledWorkflowTokenUsageContext();

  let runUsage =
    readStoredTokenUsageAggregate(options.earlierUsage) ?? createEmptyTokenUsageAggregate();
  return {
    enabled: true,
    display: definition.display ?? true,
    getRunUsage: () => ({ ...runUsage }),
    async report({ nodeName, providerName, modelId, metadata, ...usage }) {
      const counts = normalizeTokenUsage(usage);
      if (counts.totalTokens === 0) return undefined;

      // Everything up to the first `await` is one step, so calls that report together don't mix.
      const createdAt = new Date().toISOString();
      runUsage = addTokenUsageAggregate(runUsage, counts, createdAt);
      const sequence = runUsage.calls;
      const entry: TokenUsageEntry = {
        id: `${runId}.${sequence}`,
        workflowName,
        runId,
        conversationId,
        sequence,
        createdAt,
        ...counts,
        nodeName: readTrimmedString(nodeName),
        providerName: readTrimmedString(providerName),
        modelId: readTrimmedString(modelId),
        metadata: isRecord(metadata) ? { ...metadata } : undefined,
      };

      await addToStoredTotal(kv, entry);
      await addToStoredTotal(kv.workflow, entry);
      if (conversationId) {
        await addToStoredTotal(kv.conversation, entry);
        await kv.conversation.setValue(createTokenUsageEntryKey(runId, sequence), entry);
      }
      await onUpdate?.({ ...runUsage });
      return entry;
    },
  };
}

export function createDisabledWorkflowTokenUsageContext(): WorkflowTokenUsageContext {
  return {
    enabled: false,
    display: false,
    getRunUsage: createEmptyTokenUsageAggregate,
    report: async () => undefined,
  };
}

export function createTokenUsageEntryKey(runId: string, sequence: number): string {
  return `${TOKEN_USAGE_ENTRY_KEY_PREFIX}${runId.replace(/[^A-Za-z0-9._-]/g, "_")}.${sequence}`;
}

async function addToStoredTotal(
  namespace: WorkflowKVNamespace,
  entry: TokenUsageEntry,
): Promise<void> {
  await namespace.updateValue(TOKEN_USAGE_TOTAL_KEY, (stored) =>
    addTokenUsageAggregate(
      readStoredTokenUsageAggregate(stored) ?? createEmptyTokenUsageAggregate(),
      entry,
      entry.createdAt,
    ),
  );
}
