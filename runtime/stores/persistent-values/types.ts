import type { JsonValue } from "@orvanta/shared/json";
import type {
  WorkflowKVNamespaceInput,
  WorkflowKVStoreInput,
  WorkflowKVWriteSource,
} from "../key-values/types.ts";
import type {
  KnowledgeDocument,
  KnowledgeDocumentCreateInput,
  KnowledgeDocumentDeleteResult,
} from "../knowledge/types.ts";

/** A change of a workflow's knowledge, in the server's words. */
export type RemoteKnowledgeMutation =
  | { type: "create"; input: KnowledgeDocumentCreateInput }
  | { type: "edit"; input: { documentId: string; title?: string; markdown?: string } }
  | { type: "delete"; input: { documentId: string } };

/** What the server is asked for at "/api/persistent-values". */
export type PersistentValueRequest =
  | { operation: "get"; entry: WorkflowKVStoreInput }
  | {
      operation: "set";
      entry: WorkflowKVStoreInput;
      value: unknown;
      source?: WorkflowKVWriteSource;
    }
  | {
      operation: "compare-and-set";
      entry: WorkflowKVStoreInput;
      /** The revision that the new value follows; null where there must be no value yet. */
      expectedRevision: string | null;
      value: unknown;
      source?: WorkflowKVWriteSource;
    }
  | {
      operation: "knowledge-mutation";
      namespace: WorkflowKVNamespaceInput;
      mutation: RemoteKnowledgeMutation;
    };

/** What it answers to each operation. */
export interface PersistentValueAnswers {
  get: { exists: false } | { exists: true; value: JsonValue; revision: string };
  set: null;
  "compare-and-set": { applied: boolean };
  "knowledge-mutation": KnowledgeDocument | KnowledgeDocumentDeleteResult;
}
