/*
 * Gives a project's knowledge documents one interface over two places where they may be kept: the
 * desktop host behind window.orvantaDesktop, or the server behind apiClient. The source is chosen
 * once, when the repository is created, so callers need no branch of their own. Each method takes
 * the caller's abort signal, and askLocally, findLocally and askServer bring the answers of both
 * sides to the same ApiResponse shape.
 */
import type {
  KnowledgeDocument,
  KnowledgeDocumentPage,
  KnowledgeDocumentSearchResult,
  KnowledgeDocumentSummary,
} from "orvanta";
import { apiClient, type ApiResponse } from "../../../../server/index.ts";
import { askLocally, askServer, findLocally, type ProjectDataSource } from "../../sources/index.ts";

/**
 * The two fields that a user can change. The id is kept apart: creating adds it to the input, so
 * the caller chooses it, and an update names it as its own argument.
 */
export interface DocumentDraft {
  title: string;
  markdown: string;
}

interface SearchOptions {
  query: string;
  cursor?: string;
  /**
   * Chosen by the caller of a search; PAGE_SIZE is for listing alone.
   */
  pageSize: number;
}

/** The documents that a project's runs read and write. */
export interface ProjectKnowledgeRepository {
  listDocuments(
    cursor: string | undefined,
    signal: AbortSignal,
  ): Promise<ApiResponse<KnowledgeDocumentPage>>;
  getDocument(id: string, signal: AbortSignal): Promise<ApiResponse<KnowledgeDocument>>;
  searchDocuments(
    options: SearchOptions,
    signal: AbortSignal,
  ): Promise<ApiResponse<KnowledgeDocumentSearchResult>>;
  /** A server answers a change without the text that it was sent. */
  createDocument(
    input: DocumentDraft & { id: string },
    signal: AbortSignal,
  ): Promise<ApiResponse<KnowledgeDocument | KnowledgeDocumentSummary>>;
  updateDocument(
    id: string,
    draft: DocumentDraft,
    signal: AbortSignal,
  ): Promise<ApiResponse<KnowledgeDocument | KnowledgeDocumentSummary>>;
  deleteDocument(id: string, signal: AbortSignal): Promise<ApiResponse<unknown>>;
}

const PAGE_SIZE = 20;
/**
 * Goes with each search, local or on the server. It is spread before the options, so a key of the
 * same name there would win.
 */
const CONTEXT = { beforeLines: 1, afterLines: 1 };

export function createProjectKnowledgeRepository({
  source,
  projectId,
}: Pick<ProjectDataSource, "source" | "projectId">): ProjectKnowledgeRepository {
  return source === "local" ? createLocal(projectId) : createServer(projectId);
}

function createLocal(projectId: string): ProjectKnowledgeRepository {
  // Read here and not at module level, so a project on the server never touches the desktop host.
  const { orvantaDesktop: host } = window;
  return {
    // The host call isn't given the signal, only askLocally is: an abort can't reach into work
    // that the host has begun.
    listDocuments: (cursor, signal) =>
      askLocally(
        () => host.listLocalProjectKnowledgeDocuments(projectId, { pageSize: PAGE_SIZE, cursor }),
        signal,
      ),
    // Unlike the other local calls this one brings a message with the id, for a document that
    // isn't there.
    getDocument: (id, signal) =>
      findLocally(
        () => host.getLocalProjectKnowledgeDocument(projectId, id),
        `Knowledge document "${id}" was not found.`,
        signal,
      ),
    searchDocuments: (options, signal) =>
      askLocally(
        () => host.searchLocalProjectKnowledgeDocuments(projectId, { ...CONTEXT, ...options }),
        signal,
      ),
    createDocument: (input, signal) =>
      askLocally(() => host.createLocalProjectKnowledgeDocument(projectId, input), signal),
    updateDocument: (id, draft, signal) =>
      askLocally(() => host.editLocalProjectKnowledgeDocument(projectId, id, draft), signal),
    deleteDocument: (id, signal) =>
      askLocally(() => host.deleteLocalProjectKnowledgeDocument(projectId, id), signal),
  };
}

function createServer(projectId: string): ProjectKnowledgeRepository {
  // Sent with create and edit alone. The caller must hold on to the markdown it has sent, as the
  // answer doesn't bring it back.
  const response = "summary";
  return {
    listDocuments: (cursor, signal) =>
      askServer(
        apiClient.listKnowledgeDocuments(projectId, { pageSize: PAGE_SIZE, cursor, signal }),
      ),
    getDocument: (id, signal) =>
      askServer(apiClient.getKnowledgeDocument(projectId, id, { signal })),
    searchDocuments: (options, signal) =>
      askServer(apiClient.searchKnowledgeDocuments(projectId, { ...CONTEXT, ...options, signal })),
    createDocument: (input, signal) =>
      askServer(apiClient.createKnowledgeDocument(projectId, input, { response, signal })),
    updateDocument: (id, draft, signal) =>
      askServer(apiClient.editKnowledgeDocument(projectId, id, draft, { response, signal })),
    deleteDocument: (id, signal) =>
      askServer(apiClient.deleteKnowledgeDocument(projectId, id, { signal })),
  };
}
