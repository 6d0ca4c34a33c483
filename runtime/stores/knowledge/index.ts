/** The knowledge base of a workflow: markdown documents that runs, the desktop and boards share. */
export { getKnowledgeDocument, getRequiredKnowledgeDocument } from "./documents.ts";
export { listKnowledgeDocumentPage, listKnowledgeDocuments } from "./listing.ts";
export {
  createKnowledgeDocument,
  deleteKnowledgeDocument,
  editKnowledgeDocument,
} from "./mutations.ts";
export { readKnowledgeDocumentLines, searchKnowledgeDocuments } from "./search.ts";
export type * from "./types.ts";
