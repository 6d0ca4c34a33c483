/*
 * Builds the requests for a workflow's stored values, which can only be read here, and for its
 * documents, which can also be created, edited, deleted and searched. As with the boards, each
 * function returns a mere description that createApiClient sends. Reading, creating, editing or
 * deleting one whole document goes through limitWait; lists, searches, line ranges and stored
 * values pass on the caller's signal as it is.
 */
import type {
  KnowledgeDocument,
  KnowledgeDocumentCreateInput,
  KnowledgeDocumentLineRange,
  KnowledgeDocumentPage,
  KnowledgeDocumentSearchInput,
  KnowledgeDocumentSearchResult,
  KnowledgeDocumentSummary,
  LocalWorkflowKVEntryDetail,
  LocalWorkflowKVEntryPage,
} from "orvanta";
import {
  limitWait,
  path,
  withJson,
  withQuery,
  type Cancellable,
  type Exchange,
} from "../exchange.ts";

export interface KVListOptions extends Cancellable {
  pageSize?: number;
  cursor?: string;
  scope?: "all" | LocalWorkflowKVEntryDetail["scope"];
  valueType?: "all" | LocalWorkflowKVEntryDetail["valueType"];
  query?: string;
  conversationId?: string;
}

/**
 * A single entry needs a definite scope, so "all" is not accepted here as it is in a list.
 */
export interface KVEntryKey extends Cancellable {
  scope: LocalWorkflowKVEntryDetail["scope"];
  key: string;
  conversationId?: string;
}

/** "summary" asks for the document without its text. */
export interface KnowledgeWriteOptions extends Cancellable {
  response?: "summary";
}

const documentsOf = (workflow: string) => path`/api/workflows/${workflow}/knowledge-documents`;
const documentOf = (workflow: string, id: string) => documentsOf(workflow) + path`/${id}`;

/**
 * "all" becomes undefined, just as if the caller had left the filter out; any other value passes
 * unchanged. Only scope and valueType go through this, so a query of "all" is still searched for
 * as text.
 */
const unlessAll = (value?: string) => (value === "all" ? undefined : value);

/**
 * The values and the documents that a project's workflows keep. What is done to a document ends after a while: until
 * then its text can't be touched.
 */
export const dataEndpoints = {
  // The default of 20 applies only where pageSize is undefined; a 0 is passed on.
  listWorkflowKVEntries: (
    workflow: string,
    { pageSize = 20, cursor, scope, query, valueType, conversationId, signal }: KVListOptions = {},
  ): Exchange<LocalWorkflowKVEntryPage> => ({
    path: withQuery(path`/api/workflows/${workflow}/kv`, {
      pageSize,
      cursor,
      scope: unlessAll(scope),
      q: query,
      valueType: unlessAll(valueType),
      conversationId,
    }),
    signal,
  }),
  getWorkflowKVEntry: (
    workflow: string,
    { scope, key, conversationId, signal }: KVEntryKey,
  ): Exchange<LocalWorkflowKVEntryDetail> => ({
    path: withQuery(path`/api/workflows/${workflow}/kv/entry`, { scope, key, conversationId }),
    signal,
  }),

  // Has no page size of its own, unlike the list of stored values.
  listKnowledgeDocuments: (
    workflow: string,
    { pageSize, cursor, signal }: Cancellable & { pageSize?: number; cursor?: string } = {},
  ): Exchange<KnowledgeDocumentPage> => ({
    path: withQuery(documentsOf(workflow), { pageSize, cursor }),
    signal,
  }),
  getKnowledgeDocument: (
    workflow: string,
    documentId: string,
    { signal }: Cancellable = {},
  ): Exchange<KnowledgeDocument> => ({
    path: documentOf(workflow, documentId),
    signal: limitWait({ signal }),
  }),
  // Picks three fields, so anything else in the input stays behind. `response` goes into the
  // query, not the body, and doesn't narrow the result type: the caller must tell a summary from a
  // full document.
  createKnowledgeDocument: (
    workflow: string,
    { id, title, markdown }: KnowledgeDocumentCreateInput,
    { response, signal }: KnowledgeWriteOptions = {},
  ): Exchange<KnowledgeDocument | KnowledgeDocumentSummary> => ({
    path: withQuery(documentsOf(workflow), { response }),
    ...withJson("POST", { id, title, markdown }),
    signal: limitWait({ signal }),
  }),
  // Title and markdown are both required, so a caller that changes one must send the other along.
  editKnowledgeDocument: (
    workflow: string,
    documentId: string,
    { title, markdown }: { title: string; markdown: string },
    { response, signal }: KnowledgeWriteOptions = {},
  ): Exchange<KnowledgeDocument | KnowledgeDocumentSummary> => ({
    path: withQuery(documentOf(workflow, documentId), { response }),
    ...withJson("PUT", { title, markdown }),
    signal: limitWait({ signal }),
  }),
  deleteKnowledgeDocument: (
    workflow: string,
    documentId: string,
    { signal }: Cancellable = {},
  ): Exchange<unknown> => ({
    path: documentOf(workflow, documentId),
    method: "DELETE",
    signal: limitWait({ signal }),
  }),
  // The address already has its q when withQuery gets it, so withQuery must be able to extend an
  // existing query and not just start one.
  searchKnowledgeDocuments: (
    workflow: string,
    {
      query,
      documentId,
      beforeLines,
      afterLines,
      maxMatches,
      pageSize,
      cursor,
      signal,
    }: KnowledgeDocumentSearchInput & Cancellable,
  ): Exchange<KnowledgeDocumentSearchResult> => ({
    path: withQuery(documentsOf(workflow) + path`/search?q=${query}`, {
      documentId,
      beforeLines,
      afterLines,
      maxMatches,
      pageSize,
      cursor,
    }),
    signal,
  }),
  // A plain template is enough here, because "/lines" is fixed text and documentOf has already put
  // both ids through path.
  readKnowledgeDocumentLines: (
    workflow: string,
    documentId: string,
    { startLine, endLine, signal }: { startLine: number; endLine: number } & Cancellable,
  ): Exchange<KnowledgeDocumentLineRange> => ({
    path: withQuery(`${documentOf(workflow, documentId)}/lines`, { startLine, endLine }),
    signal,
  }),
};
