import type { JsonValue } from "@orvanta/shared/json";

export type WorkflowKVScope = "global" | "workflow" | "conversation";

/** The identity of one namespace; the names are compared exactly. */
export type WorkflowKVNamespaceInput =
  | { scope: "global" }
  | { scope: "workflow"; workflowName: string }
  | { scope: "conversation"; workflowName: string; conversationId: string };

export type WorkflowKVStoreInput = WorkflowKVNamespaceInput & { key: string };

/** Who wrote a value. */
export interface WorkflowKVWriteSource {
  workflowName?: string;
  runId?: string;
  conversationId?: string;
}

export type WorkflowKVValueType = "null" | "array" | "object" | "string" | "number" | "boolean";

export interface WorkflowKVMutation {
  type: string;
  input: unknown;
}

/** Answers the new value at once: it is called while the value is held, and not awaited. */
export type WorkflowKVUpdater<T = unknown> = (current: JsonValue | undefined) => T;

/**
 * What every store of values offers. A store without an optional operation can't do it atomically.
 * Anything with a JSON form can be written; what is read back is that form.
 */
export interface WorkflowKVStore {
  getValue(input: WorkflowKVStoreInput): Promise<JsonValue | undefined>;
  setValue(
    input: WorkflowKVStoreInput & { value: unknown; source?: WorkflowKVWriteSource },
  ): Promise<void>;
  updateValue?<T>(
    input: WorkflowKVStoreInput & { source?: WorkflowKVWriteSource },
    updater: WorkflowKVUpdater<T>,
  ): Promise<T>;
  withNamespaceLock?<T>(
    namespace: WorkflowKVNamespaceInput,
    operation: () => T | Promise<T>,
  ): Promise<T>;
  withNamespaceReadLock?<T>(
    namespace: WorkflowKVNamespaceInput,
    operation: () => T | Promise<T>,
  ): Promise<T>;
  executeNamespaceMutation?(
    namespace: WorkflowKVNamespaceInput,
    mutation: WorkflowKVMutation,
  ): Promise<unknown>;
}

/** One namespace, bound to its store and to the run that writes. */
export interface WorkflowKVNamespace {
  getValue(key: string): Promise<JsonValue | undefined>;
  setValue(key: string, value: unknown): Promise<void>;
  updateValue<T>(key: string, updater: WorkflowKVUpdater<T>): Promise<T>;
  withLock?<T>(operation: () => T | Promise<T>): Promise<T>;
  withReadLock?<T>(operation: () => T | Promise<T>): Promise<T>;
  executeMutation?(mutation: WorkflowKVMutation): Promise<unknown>;
}

/** The global namespace of a run, with the namespaces of its workflow and conversation. */
export interface WorkflowKVContext extends WorkflowKVNamespace {
  workflow: WorkflowKVNamespace;
  conversation: WorkflowKVNamespace;
}

/** One entry as a listing shows it. */
export interface LocalWorkflowKVEntrySummary {
  scope: WorkflowKVScope;
  key: string;
  workflowName?: string;
  conversationId?: string;
  valueType: WorkflowKVValueType;
  /** Length of the value's compact JSON text. */
  valueSizeBytes: number;
  valuePreview: string;
  updatedAt: string;
  source?: WorkflowKVWriteSource;
}

export interface LocalWorkflowKVEntryDetail extends LocalWorkflowKVEntrySummary {
  value: JsonValue;
}

export interface LocalWorkflowKVEntryPage {
  items: LocalWorkflowKVEntrySummary[];
  nextCursor?: string;
  hasMore: boolean;
  /** How many entries match the filters, on all pages. */
  total: number;
}

export interface LocalWorkflowKVInspectionOptions {
  rootDir: string;
  scope?: WorkflowKVScope;
  workflowName?: string;
  conversationId?: string;
  valueType?: WorkflowKVValueType;
  /** Text to look for in keys, names, sources and the previews of values. */
  query?: string;
  pageSize?: number;
  cursor?: string;
}
