/*
 * Carries out one change or read on the key-value store below the data folder, picked by the
 * `operation` in the request's body. The store is opened anew for each request, so what lasts is
 * what lies in the folder. Reads go through one helper that pairs a value with a hash of its JSON,
 * and compare-and-set uses the same helper to decide whether it may write. Changes to knowledge
 * documents run on a namespace of that same store.
 */
import { createHash } from "node:crypto";
import path from "node:path";
import {
  createKnowledgeDocument,
  createLocalWorkflowKVStore,
  createWorkflowKVNamespace,
  deleteKnowledgeDocument,
  editKnowledgeDocument,
  type PersistentValueAnswers,
  type PersistentValueRequest,
  type RemoteKnowledgeMutation,
  type WorkflowKVStoreInput,
} from "orvanta";
import type { Endpoint } from "../endpoint.ts";

type Answer = PersistentValueAnswers[keyof PersistentValueAnswers];

/** Values in the same store that runs use on their own machine. */
export const changePersistentValue: Endpoint<Answer> = async ({ request, state }) => {
  const store = createLocalWorkflowKVStore({ rootDir: path.join(state.dataDir, "values") });
  const change = (await request.json()) as PersistentValueRequest;

  // Only `undefined` counts as absent, so a stored null exists and has a revision of its own.
  const read = async (entry: WorkflowKVStoreInput): Promise<PersistentValueAnswers["get"]> => {
    const value = await store.getValue(entry);
    return value === undefined
      ? { exists: false }
      : { exists: true, value, revision: createRevision(value) };
  };

  switch (change.operation) {
    case "get":
      return read(change.entry);
    case "set":
      await store.setValue({ ...change.entry, value: change.value, source: change.source });
      return null;
    case "compare-and-set":
      // Reading, comparing and writing share one hold of the namespace's lock. Taken apart,
      // another holder could write between the comparison and `setValue`, and its value would be
      // lost.
      return store.withNamespaceLock(change.entry, async () => {
        const found = await read(change.entry);
        // An absent value has the revision null, so expecting null means "write only if there is
        // nothing yet".
        const revision = found.exists ? found.revision : null;
        if (revision !== change.expectedRevision) return { applied: false };
        await store.setValue({ ...change.entry, value: change.value, source: change.source });
        return { applied: true };
      });
    case "knowledge-mutation": {
      const workflow = createWorkflowKVNamespace(store, change.namespace);
      return changeKnowledge({ persistentValue: { workflow } }, change.mutation);
    }
  }
};

function changeKnowledge(
  context: Parameters<typeof createKnowledgeDocument>[0],
  { type, input }: RemoteKnowledgeMutation,
) {
  switch (type) {
    case "create":
      return createKnowledgeDocument(context, input);
    case "edit":
      // The request names the document `documentId`, the edit takes it as `id`.
      return editKnowledgeDocument(context, { ...input, id: input.documentId });
    case "delete":
      return deleteKnowledgeDocument(context, input.documentId);
  }
}

/**
 * The hash is over the JSON text, so the order of keys counts: {a:1,b:2} and {b:2,a:1} get
 * different revisions, while writing the same text again keeps the revision.
 */
function createRevision(value: unknown): string {
  return createHash("sha1").update(JSON.stringify(value)).digest("hex");
}
