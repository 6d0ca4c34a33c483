import type { JsonValue } from "@orvanta/shared/json";

import type { WorkflowKVNamespace } from "../key-values/types.ts";
import {
  KNOWLEDGE_DOCUMENT_INDEX_KEY,
  KNOWLEDGE_DOCUMENT_INDEX_LOCATOR_KEY_PREFIX,
  KNOWLEDGE_DOCUMENT_INDEX_PAGE_KEY_PREFIX,
  KNOWLEDGE_DOCUMENT_INDEX_VERSION,
} from "./document-index.ts";
import { KNOWLEDGE_DOCUMENT_KEY_PREFIX } from "./documents.ts";

export interface KnowledgeValueChange {
  key: string;
  value: unknown;
  /** What the key held before. */
  restoreValue: unknown;
}

/**
 * Collects what one mutation changes. Nothing is written until the whole mutation is planned, so one
 * that is refused on the way leaves no trace.
 */
export class KnowledgeMutationDraft {
  readonly #namespace: WorkflowKVNamespace;
  readonly #stored = new Map<string, JsonValue | undefined>();
  readonly #changes: KnowledgeValueChange[] = [];

  constructor(namespace: WorkflowKVNamespace) {
    this.#namespace = namespace;
  }

  /** The stored value, whatever is planned for it. */
  async getValue(key: string): Promise<JsonValue | undefined> {
    if (!this.#stored.has(key)) this.#stored.set(key, await this.#namespace.getValue(key));
    return this.#stored.get(key);
  }

  async change(key: string, value: unknown): Promise<void> {
    const restoreValue = (await this.getValue(key)) ?? createEmptyValue(key);
    this.#changes.push({ key, value, restoreValue });
  }

  write(): Promise<void> {
    return writeKnowledgeValues(this.#namespace, this.#changes);
  }
}

/** Makes the changes in order. When one fails, those before it are taken back. */
export async function writeKnowledgeValues(
  namespace: WorkflowKVNamespace,
  changes: KnowledgeValueChange[],
): Promise<void> {
  const written: KnowledgeValueChange[] = [];
  try {
    for (const change of changes) {
      await namespace.setValue(change.key, change.value);
      written.unshift(change);
    }
  } catch (error) {
    for (const { key, restoreValue } of written) {
      // The first failure is the one that tells what is wrong.
      await namespace.setValue(key, restoreValue).catch(() => {});
    }
    throw error;
  }
}

/** Stores can't remove values: this is what stands for nothing under a key. */
function createEmptyValue(key: string): unknown {
  const version = KNOWLEDGE_DOCUMENT_INDEX_VERSION;
  const deletedAt = new Date().toISOString();
  if (key === KNOWLEDGE_DOCUMENT_INDEX_KEY) return { version, total: 0, nextSequence: 0 };
  if (key.startsWith(KNOWLEDGE_DOCUMENT_INDEX_PAGE_KEY_PREFIX)) return { version, entries: [] };
  if (key.startsWith(KNOWLEDGE_DOCUMENT_INDEX_LOCATOR_KEY_PREFIX)) {
    return { version, deleted: true, deletedAt };
  }
  return { deleted: true, id: key.slice(KNOWLEDGE_DOCUMENT_KEY_PREFIX.length), deletedAt };
}
