import type { WorkflowKVNamespace } from "../key-values/types.ts";

/** What every knowledge operation takes first: the context of a run, or one with only these values. */
export interface KnowledgeContext {
  persistentValue?: { workflow: WorkflowKVNamespace };
}

export interface KnowledgeDocument {
  id: string;
  title: string;
  markdown: string;
  createdAt: string;
  updatedAt: string;
}

/** What a list of documents shows of each. */
export interface KnowledgeDocumentSummary {
  id: string;
  title: string;
  markdownPreview: string;
  createdAt: string;
  updatedAt: string;
}

export interface KnowledgeDocumentCreateInput {
  /** Default: made from the title. */
  id?: string;
  title: string;
  markdown: string;
}

/** What is absent stays as it is. */
export interface KnowledgeDocumentEditInput {
  id: string;
  title?: string;
  markdown?: string;
}

export interface KnowledgeDocumentDeleteResult {
  id: string;
  /** False when there was no such document. */
  deleted: boolean;
}

/** A change that a store can carry out by itself, on its side. */
export type KnowledgeDocumentMutation =
  | { type: "knowledge-document.create"; input: KnowledgeDocumentCreateInput }
  | { type: "knowledge-document.edit"; input: KnowledgeDocumentEditInput }
  | { type: "knowledge-document.delete"; input: { documentId: string } };

export interface KnowledgeDocumentPageInput {
  /** From 1 to 100, default 20. */
  pageSize?: number;
  cursor?: string;
}

export interface KnowledgeDocumentPage {
  items: KnowledgeDocumentSummary[];
  nextCursor?: string;
  hasMore: boolean;
  /** How many documents there are, on all pages. */
  total: number;
}

export interface KnowledgeDocumentLine {
  /** Counted from 1. */
  lineNumber: number;
  content: string;
}

export interface KnowledgeDocumentSearchInput {
  query: string;
  /** Search this document only. */
  documentId?: string;
  /** How many lines to show around each match, up to 50. */
  beforeLines?: number;
  afterLines?: number;
  /** From 1 to 1000, default 200. */
  pageSize?: number;
  /** The older name of `pageSize`. */
  maxMatches?: number;
  /** How many matches to pass over, as text. */
  cursor?: string;
}

export interface KnowledgeDocumentSearchMatch {
  documentId: string;
  title: string;
  lineNumber: number;
  line: string;
  before: KnowledgeDocumentLine[];
  after: KnowledgeDocumentLine[];
}

export interface KnowledgeDocumentSearchResult {
  query: string;
  documentsSearched: number;
  /** On all pages. */
  totalMatches: number;
  matchesTruncated: boolean;
  maxMatches: number;
  pageSize: number;
  cursor?: string;
  nextCursor?: string;
  hasMore: boolean;
  matches: KnowledgeDocumentSearchMatch[];
}

export interface KnowledgeDocumentLineRange {
  documentId: string;
  title: string;
  startLine: number;
  endLine: number;
  totalLines: number;
  lines: KnowledgeDocumentLine[];
}
