/**
 * The index of all documents: a chain of pages, newest document first.
 *
 * However many documents there are, a change touches a few small values. The meta value names the
 * first page. Each page holds up to 128 documents and names the next. And each document has a locator,
 * which tells its page without a walk along the chain.
 *
 * Every create and edit takes the next sequence number and puts its document in front. A page that
 * becomes empty leaves the chain, but stays stored: a listing that has just read its id can go on.
 */
import { isRecord } from "@orvanta/shared/json";

import { isKnowledgeDocumentSummary } from "./documents.ts";
import type { KnowledgeValues } from "./documents.ts";
import { createKnowledgeDocumentIndexError, createKnowledgeIndexError } from "./errors.ts";
import { isKnowledgeId } from "./ids.ts";
import type { KnowledgeDocumentSummary } from "./types.ts";

export const KNOWLEDGE_DOCUMENT_INDEX_KEY = "knowledge.documents";
export const KNOWLEDGE_DOCUMENT_INDEX_PAGE_KEY_PREFIX = "knowledge.documents.page.";
export const KNOWLEDGE_DOCUMENT_INDEX_LOCATOR_KEY_PREFIX = "knowledge.documents.locator.";
export const KNOWLEDGE_DOCUMENT_INDEX_VERSION = 2;
export const KNOWLEDGE_DOCUMENT_INDEX_PAGE_SIZE = 128;

export interface KnowledgeDocumentIndexMeta {
  version: typeof KNOWLEDGE_DOCUMENT_INDEX_VERSION;
  total: number;
  /** The last number handed out. It never falls. */
  nextSequence: number;
  /** Present when there are documents. */
  headPageId?: string;
}

export interface KnowledgeDocumentIndexPage {
  version: typeof KNOWLEDGE_DOCUMENT_INDEX_VERSION;
  entries: KnowledgeDocumentIndexEntry[];
  nextPageId?: string;
}

export interface KnowledgeDocumentIndexEntry {
  summary: KnowledgeDocumentSummary;
  sequence: number;
}

export interface KnowledgeDocumentIndexLocator {
  version: typeof KNOWLEDGE_DOCUMENT_INDEX_VERSION;
  pageId: string;
  sequence: number;
}

/** A page together with the id that it is stored under. */
export interface PlacedIndexPage {
  pageId: string;
  page: KnowledgeDocumentIndexPage;
}

const version = KNOWLEDGE_DOCUMENT_INDEX_VERSION;

export async function readKnowledgeDocumentIndexMeta(
  values: KnowledgeValues,
): Promise<KnowledgeDocumentIndexMeta> {
  const value: unknown = await values.getValue(KNOWLEDGE_DOCUMENT_INDEX_KEY);
  return value === undefined
    ? { version, total: 0, nextSequence: 0 }
    : normalizeKnowledgeDocumentIndexMeta(value);
}

function normalizeKnowledgeDocumentIndexMeta(value: unknown): KnowledgeDocumentIndexMeta {
  if (!hasVersion(value) || !isCount(value.total) || !isCount(value.nextSequence)) {
    throw createKnowledgeIndexError(
      "Knowledge document index is invalid and cannot be overwritten safely.",
    );
  }
  const { total, nextSequence } = value;
  const headPageId = isKnowledgeId(value.headPageId) ? value.headPageId : undefined;
  if (total > 0 !== Boolean(headPageId) || nextSequence < total) {
    throw createKnowledgeIndexError(
      "Knowledge document index metadata is inconsistent and cannot be overwritten safely.",
    );
  }
  return { version, total, nextSequence, ...(headPageId && { headPageId }) };
}

export async function readKnowledgeDocumentIndexPage(
  values: KnowledgeValues,
  pageId: string,
): Promise<PlacedIndexPage> {
  if (!isKnowledgeId(pageId)) {
    throw createKnowledgeIndexError("Knowledge document index page id is invalid.", { pageId });
  }
  const value = await values.getValue(KNOWLEDGE_DOCUMENT_INDEX_PAGE_KEY_PREFIX + pageId);
  const page = normalizeKnowledgeDocumentIndexPage(value);
  if (page) return { pageId, page };
  throw createKnowledgeIndexError(
    `Knowledge document index page "${pageId}" is missing or invalid.`,
    { pageId },
  );
}

function normalizeKnowledgeDocumentIndexPage(
  value: unknown,
): KnowledgeDocumentIndexPage | undefined {
  if (!hasVersion(value) || !Array.isArray(value.entries)) return undefined;
  const entries = value.entries.filter(isIndexEntry);
  if (entries.length > KNOWLEDGE_DOCUMENT_INDEX_PAGE_SIZE) return undefined;
  const nextPageId = isKnowledgeId(value.nextPageId) ? value.nextPageId : undefined;
  return withKnowledgeDocumentIndexNextPageId({ version, entries }, nextPageId);
}

export function withKnowledgeDocumentIndexNextPageId(
  { entries }: KnowledgeDocumentIndexPage,
  nextPageId: string | undefined,
): KnowledgeDocumentIndexPage {
  return { version, entries, ...(nextPageId && { nextPageId }) };
}

/** Follows the chain from one of its pages on. */
export async function* walkKnowledgeDocumentIndexPages(
  values: KnowledgeValues,
  firstPageId: string | undefined,
): AsyncGenerator<PlacedIndexPage, void, undefined> {
  const seen = new Set<string>();
  let pageId = firstPageId;
  while (pageId) {
    if (seen.has(pageId)) {
      throw createKnowledgeIndexError("Knowledge document index contains a page cycle.", {
        pageId,
      });
    }
    seen.add(pageId);
    const placed = await readKnowledgeDocumentIndexPage(values, pageId);
    yield placed;
    pageId = placed.page.nextPageId;
  }
}

/** The page of a document, without the document's own entry. */
export async function readPageWithoutKnowledgeDocument(
  values: KnowledgeValues,
  id: string,
): Promise<PlacedIndexPage> {
  const locator: unknown = await values.getValue(KNOWLEDGE_DOCUMENT_INDEX_LOCATOR_KEY_PREFIX + id);
  if (!isActiveLocator(locator)) {
    throw createKnowledgeDocumentIndexError(id, "has no active index locator");
  }
  const { pageId, page } = await readKnowledgeDocumentIndexPage(values, locator.pageId);
  const entries = page.entries.filter(
    ({ summary, sequence }) => summary.id !== id || sequence !== locator.sequence,
  );
  if (entries.length === page.entries.length) {
    throw createKnowledgeDocumentIndexError(id, "is missing from its indexed page");
  }
  return { pageId, page: { ...page, entries } };
}

function isActiveLocator(value: unknown): value is KnowledgeDocumentIndexLocator {
  return hasVersion(value) && isKnowledgeId(value.pageId) && isSequence(value.sequence);
}

function isIndexEntry(value: unknown): value is KnowledgeDocumentIndexEntry {
  return isRecord(value) && isKnowledgeDocumentSummary(value.summary) && isSequence(value.sequence);
}

function hasVersion(value: unknown): value is Record<string, unknown> {
  return isRecord(value) && value.version === version;
}

function isCount(value: unknown): value is number {
  return Number.isSafeInteger(value) && (value as number) >= 0;
}

export function isSequence(value: unknown): value is number {
  return isCount(value) && value > 0;
}
