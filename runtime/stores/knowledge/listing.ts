/*
 * Lists documents from the summaries kept in the index, without loading the documents themselves,
 * either all at once or page by page. Both ways read the index meta for the head page and walk the
 * index pages from there. A page that has more after it carries a cursor naming the index page and
 * the sequence of its last item, and the next call takes up the walk at that place. This relies on
 * entries coming in falling order of sequence.
 */
import { isRecord, tryParseJson } from "@orvanta/shared/json";

import {
  isSequence,
  KNOWLEDGE_DOCUMENT_INDEX_VERSION,
  readKnowledgeDocumentIndexMeta,
  walkKnowledgeDocumentIndexPages,
} from "./document-index.ts";
import { getKnowledgeNamespace } from "./documents.ts";
import { createKnowledgeInputError } from "./errors.ts";
import { isKnowledgeId } from "./ids.ts";
import { assertIntegerBetween } from "./input-checks.ts";
import type {
  KnowledgeContext,
  KnowledgeDocumentPage,
  KnowledgeDocumentPageInput,
  KnowledgeDocumentSummary,
} from "./types.ts";

const DEFAULT_KNOWLEDGE_DOCUMENT_PAGE_SIZE = 20;
const MAX_KNOWLEDGE_DOCUMENT_PAGE_SIZE = 100;

/** Where a listing goes on: on this index page, with what is older than this entry. */
interface KnowledgeDocumentPageCursor {
  version: typeof KNOWLEDGE_DOCUMENT_INDEX_VERSION;
  pageId: string;
  beforeSequence: number;
}

/** All documents, the last changed first. */
export async function listKnowledgeDocuments(
  context: KnowledgeContext,
): Promise<KnowledgeDocumentSummary[]> {
  const values = getKnowledgeNamespace(context);
  const { headPageId } = await readKnowledgeDocumentIndexMeta(values);
  const summaries: KnowledgeDocumentSummary[] = [];
  for await (const { page } of walkKnowledgeDocumentIndexPages(values, headPageId)) {
    for (const { summary } of page.entries) summaries.push(summary);
  }
  return summaries;
}

export async function listKnowledgeDocumentPage(
  context: KnowledgeContext,
  input: KnowledgeDocumentPageInput = {},
): Promise<KnowledgeDocumentPage> {
  const { pageSize = DEFAULT_KNOWLEDGE_DOCUMENT_PAGE_SIZE } = input;
  assertIntegerBetween("pageSize", pageSize, 1, MAX_KNOWLEDGE_DOCUMENT_PAGE_SIZE);
  const cursor = normalizeKnowledgeDocumentPageCursor(input.cursor);

  const values = getKnowledgeNamespace(context);
  // The total comes from the index meta, so it covers the whole base, not what is left after the
  // cursor.
  const { total, headPageId } = await readKnowledgeDocumentIndexMeta(values);
  // With no head page there is nothing to walk, even when a cursor is given.
  const firstPageId = headPageId && (cursor?.pageId ?? headPageId);
  const items: KnowledgeDocumentSummary[] = [];
  let { beforeSequence = Infinity } = cursor ?? {};
  let nextCursor = "";
  for await (const { pageId, page } of walkKnowledgeDocumentIndexPages(values, firstPageId)) {
    for (const { summary, sequence } of page.entries) {
      // With a cursor at 7, entries 9, 8 and 7 are passed over and 6 is the first one taken.
      // Without a cursor the bound is Infinity, which no entry reaches.
      if (sequence >= beforeSequence) continue;
      // One more document than asked for: there is a next page.
      if (items.length === pageSize) return { items, nextCursor, hasMore: true, total };
      items.push(summary);
      if (items.length === pageSize) {
        // The cursor has to be made here, while the index page of the last item is at hand: the
        // next entry may lie on another page. Lowering the bound makes the look for one more
        // document follow the same rule as the next call.
        beforeSequence = sequence;
        nextCursor = encodeCursor(pageId, sequence);
      }
    }
  }
  // A page filled by the very last document ends here too, so the cursor made for it is dropped.
  return { items, hasMore: false, total };
}

function encodeCursor(pageId: string, beforeSequence: number): string {
  const cursor = { version: KNOWLEDGE_DOCUMENT_INDEX_VERSION, pageId, beforeSequence };
  return Buffer.from(JSON.stringify(cursor)).toString("base64url");
}

/**
 * An absent or blank cursor means the first page. A value that isn't a string, null included, is
 * refused.
 */
function normalizeKnowledgeDocumentPageCursor(
  cursor: unknown = "",
): KnowledgeDocumentPageCursor | undefined {
  const text = typeof cursor === "string" ? cursor.trim() : undefined;
  if (text === "") return undefined;
  const value = text && tryParseJson(Buffer.from(text, "base64url").toString("utf8"));
  if (isPageCursor(value)) return value;
  throw createKnowledgeInputError("cursor must be a valid knowledge document page cursor.", {
    cursor,
  });
}

/**
 * A cursor made under a different index version is refused here.
 */
function isPageCursor(value: unknown): value is KnowledgeDocumentPageCursor {
  return (
    isRecord(value) &&
    value.version === KNOWLEDGE_DOCUMENT_INDEX_VERSION &&
    isKnowledgeId(value.pageId) &&
    isSequence(value.beforeSequence)
  );
}
