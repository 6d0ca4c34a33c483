/** Creates, edits and deletes documents, each as one step that nobody else can come between. */
import { createKnowledgeDocumentId } from "@orvanta/shared/knowledge-ids";
import type { WorkflowKVNamespace } from "../key-values/types.ts";
import {
  getKnowledgeNamespace,
  KNOWLEDGE_DOCUMENT_KEY_PREFIX,
  readKnowledgeDocument,
} from "./documents.ts";
import {
  createKnowledgeIndexError,
  createKnowledgeInputError,
  createMissingKnowledgeDocumentError,
} from "./errors.ts";
import { normalizeKnowledgeDocumentId } from "./ids.ts";
import {
  addToKnowledgeIndex,
  moveToFrontOfKnowledgeIndex,
  removeFromKnowledgeIndex,
} from "./index-changes.ts";
import {
  normalizeKnowledgeDocumentMarkdown,
  normalizeKnowledgeDocumentTitle,
} from "./input-checks.ts";
import { KnowledgeMutationDraft } from "./mutation-draft.ts";
import type {
  KnowledgeContext,
  KnowledgeDocument,
  KnowledgeDocumentCreateInput,
  KnowledgeDocumentDeleteResult,
  KnowledgeDocumentEditInput,
  KnowledgeDocumentMutation,
} from "./types.ts";

/**
 * The change is given twice: as data for a store with its own executor, and as a function to run
 * under a lock. The input goes into the data as given, because the checks are part of the locked
 * function.
 */
export function createKnowledgeDocument(
  context: KnowledgeContext,
  input: KnowledgeDocumentCreateInput,
): Promise<KnowledgeDocument> {
  const mutation: KnowledgeDocumentMutation = { type: "knowledge-document.create", input };
  return executeKnowledgeDocumentMutation(context, mutation, (namespace) =>
    createKnowledgeDocumentUnlocked(namespace, input),
  );
}

/** Also an edit that changes nothing brings the document to the front of the list. */
export function editKnowledgeDocument(
  context: KnowledgeContext,
  input: KnowledgeDocumentEditInput,
): Promise<KnowledgeDocument> {
  const mutation: KnowledgeDocumentMutation = { type: "knowledge-document.edit", input };
  return executeKnowledgeDocumentMutation(context, mutation, (namespace) =>
    editKnowledgeDocumentUnlocked(namespace, input),
  );
}

export function deleteKnowledgeDocument(
  context: KnowledgeContext,
  documentId: string,
): Promise<KnowledgeDocumentDeleteResult> {
  const input = { documentId };
  const mutation: KnowledgeDocumentMutation = { type: "knowledge-document.delete", input };
  return executeKnowledgeDocumentMutation(context, mutation, (namespace) =>
    deleteKnowledgeDocumentUnlocked(namespace, documentId),
  );
}

/** A store that knows these mutations carries them out by itself; any other is locked meanwhile. */
async function executeKnowledgeDocumentMutation<Result>(
  context: KnowledgeContext,
  mutation: KnowledgeDocumentMutation,
  operation: (namespace: WorkflowKVNamespace) => Promise<Result>,
): Promise<Result> {
  // The executor comes first: a store that has both never runs the operation given here. The cast
  // holds as long as the executor answers with the result that belongs to the mutation type.
  const namespace = getKnowledgeNamespace(context);
  if (namespace.executeMutation) return (await namespace.executeMutation(mutation)) as Result;
  // The lock has to span the reads as well as the writes. Two creations that read the same index
  // state could otherwise overwrite each other's entry.
  if (namespace.withLock) return namespace.withLock(() => operation(namespace));
  throw createKnowledgeIndexError(
    "Knowledge document mutations require an atomic PersistentValue namespace lock or mutation executor.",
  );
}

async function createKnowledgeDocumentUnlocked(
  namespace: WorkflowKVNamespace,
  input: KnowledgeDocumentCreateInput,
): Promise<KnowledgeDocument> {
  // Compared with undefined, so an empty id goes through the id check instead of being replaced by
  // one made from the title.
  const givenId = input.id === undefined ? undefined : normalizeKnowledgeDocumentId(input.id);
  const title = normalizeKnowledgeDocumentTitle(input.title);
  const markdown = normalizeKnowledgeDocumentMarkdown(input.markdown);
  const id = givenId ?? createKnowledgeDocumentId(title);
  const createdAt = new Date().toISOString();
  const document = { id, title, markdown, createdAt, updatedAt: createdAt };

  const draft = new KnowledgeMutationDraft(namespace);
  // Creating never overwrites: an id in use is refused before any change is planned.
  if (await readKnowledgeDocument(draft, id)) {
    throw createKnowledgeInputError(`Knowledge document "${id}" already exists.`, {
      documentId: id,
    });
  }
  // The index and the document are planned together and reach the store in draft.write(), in the
  // order planned. If a write fails, the draft puts back the ones made before it.
  await addToKnowledgeIndex(draft, document);
  await draft.change(KNOWLEDGE_DOCUMENT_KEY_PREFIX + id, document);
  await draft.write();
  return document;
}

async function editKnowledgeDocumentUnlocked(
  namespace: WorkflowKVNamespace,
  input: KnowledgeDocumentEditInput,
): Promise<KnowledgeDocument> {
  const id = normalizeKnowledgeDocumentId(input.id);
  const draft = new KnowledgeMutationDraft(namespace);
  const stored = await readKnowledgeDocument(draft, id);
  if (!stored) throw createMissingKnowledgeDocumentError(id);
  // The defaults stand in for undefined only. A null markdown doesn't count as absent and is
  // refused below.
  const { title = stored.title, markdown = stored.markdown } = input;
  // The spread keeps the id and createdAt of the stored document, while updatedAt is renewed even
  // when title and markdown are the same.
  const document = {
    ...stored,
    title: normalizeKnowledgeDocumentTitle(title),
    markdown: normalizeKnowledgeDocumentMarkdown(markdown),
    updatedAt: new Date().toISOString(),
  };

  await moveToFrontOfKnowledgeIndex(draft, document);
  await draft.change(KNOWLEDGE_DOCUMENT_KEY_PREFIX + id, document);
  await draft.write();
  return document;
}

async function deleteKnowledgeDocumentUnlocked(
  namespace: WorkflowKVNamespace,
  documentId: string,
): Promise<KnowledgeDocumentDeleteResult> {
  const id = normalizeKnowledgeDocumentId(documentId);
  const draft = new KnowledgeMutationDraft(namespace);
  // Must be read before the marker is planned, since it decides both the index change and the
  // answer.
  const deleted = (await readKnowledgeDocument(draft, id)) !== undefined;
  // A document that isn't there has no index entry to take out, so the index stays as it is.
  if (deleted) await removeFromKnowledgeIndex(draft, id);
  // Planned in either case: deleting an unknown id also leaves this marker, and the answer then
  // says deleted: false.
  await draft.change(KNOWLEDGE_DOCUMENT_KEY_PREFIX + id, {
    deleted: true,
    id,
    deletedAt: new Date().toISOString(),
  });
  await draft.write();
  return { id, deleted };
}
