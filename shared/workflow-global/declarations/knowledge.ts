/** The documents of a project's knowledge base. */
export const KNOWLEDGE_DECLARATIONS = `
declare interface KnowledgeDocument {
  id: string;
  title: string;
  markdown: string;
  createdAt: string;
  updatedAt: string;
}

declare interface KnowledgeDocumentSummary {
  id: string;
  title: string;
  markdownPreview: string;
  createdAt: string;
  updatedAt: string;
}

declare interface KnowledgeDocumentLine {
  lineNumber: number;
  content: string;
}

declare interface KnowledgeDocumentSearchInput {
  query: string;
  /** Search this document only. */
  documentId?: string;
  beforeLines?: number;
  afterLines?: number;
  pageSize?: number;
  maxMatches?: number;
  cursor?: string;
}

declare interface KnowledgeDocumentSearchMatch {
  documentId: string;
  title: string;
  lineNumber: number;
  line: string;
  before: KnowledgeDocumentLine[];
  after: KnowledgeDocumentLine[];
}

declare interface KnowledgeDocumentSearchResult {
  query: string;
  documentsSearched: number;
  totalMatches: number;
  matchesTruncated: boolean;
  maxMatches: number;
  pageSize: number;
  cursor?: string;
  nextCursor?: string;
  hasMore: boolean;
  matches: KnowledgeDocumentSearchMatch[];
}

declare interface KnowledgeDocumentLineRange {
  documentId: string;
  title: string;
  startLine: number;
  endLine: number;
  totalLines: number;
  lines: KnowledgeDocumentLine[];
}
`;
