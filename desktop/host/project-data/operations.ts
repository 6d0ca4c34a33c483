/*
 * Declares the calls through which a project's stored values and documents are reached, with types
 * alone and no code that runs. Each call names the project first, and the input types are those of
 * the stores library, less the fields that the caller must not choose.
 */
import type {
  KnowledgeDocument,
  KnowledgeDocumentCreateInput,
  KnowledgeDocumentDeleteResult,
  KnowledgeDocumentEditInput,
  KnowledgeDocumentPage,
  KnowledgeDocumentPageInput,
  KnowledgeDocumentSearchInput,
  KnowledgeDocumentSearchResult,
  LocalWorkflowKVEntryDetail,
  LocalWorkflowKVEntryPage,
  LocalWorkflowKVInspectionOptions,
  WorkflowKVStoreInput,
} from "orvanta/stores";

/** What the runs of local projects keep: values by their keys, and documents that they read. */
export interface ProjectDataOperations {
  /**
   * The options lack rootDir, because the directory follows from the project id.
   */
  listLocalProjectKVEntries(
    projectId: string,
    options?: Omit<LocalWorkflowKVInspectionOptions, "rootDir">,
  ): Promise<LocalWorkflowKVEntryPage>;
  /**
   * Gives null when there is no such entry.
   */
  getLocalProjectKVEntry(
    projectId: string,
    entry: WorkflowKVStoreInput,
  ): Promise<LocalWorkflowKVEntryDetail | null>;

  listLocalProjectKnowledgeDocuments(
    projectId: string,
    options?: KnowledgeDocumentPageInput,
  ): Promise<KnowledgeDocumentPage>;
  getLocalProjectKnowledgeDocument(
    projectId: string,
    documentId: string,
  ): Promise<KnowledgeDocument | null>;
  createLocalProjectKnowledgeDocument(
    projectId: string,
    input: KnowledgeDocumentCreateInput,
  ): Promise<KnowledgeDocument>;
  /**
   * The document is named by its own argument, so the input type has no id that could contradict
   * it.
   */
  editLocalProjectKnowledgeDocument(
    projectId: string,
    documentId: string,
    input: Omit<KnowledgeDocumentEditInput, "id">,
  ): Promise<KnowledgeDocument>;
  deleteLocalProjectKnowledgeDocument(
    projectId: string,
    documentId: string,
  ): Promise<KnowledgeDocumentDeleteResult>;
  searchLocalProjectKnowledgeDocuments(
    projectId: string,
    options: KnowledgeDocumentSearchInput,
  ): Promise<KnowledgeDocumentSearchResult>;
}
