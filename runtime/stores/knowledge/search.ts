/** Documents as lines: looking for a text in all of them, and reading a part of one. */
import { readTrimmedString } from "@orvanta/shared/json";

import {
  getKnowledgeDocument,
  getKnowledgeNamespace,
  getRequiredKnowledgeDocument,
} from "./documents.ts";
import { createKnowledgeInputError } from "./errors.ts";
import { assertIntegerBetween } from "./input-checks.ts";
import { listKnowledgeDocuments } from "./listing.ts";
import type {
  KnowledgeContext,
  KnowledgeDocument,
  KnowledgeDocumentLine,
  KnowledgeDocumentLineRange,
  KnowledgeDocumentSearchInput,
  KnowledgeDocumentSearchMatch,
  KnowledgeDocumentSearchResult,
} from "./types.ts";

const DEFAULT_KNOWLEDGE_SEARCH_PAGE_SIZE = 200;
const MAX_KNOWLEDGE_SEARCH_PAGE_SIZE = 1000;
const MAX_KNOWLEDGE_SEARCH_CONTEXT_LINES = 50;
/**
 * How many documents are loaded at the same time when all are searched.
 */
const KNOWLEDGE_SEARCH_READ_CONCURRENCY = 4;
const MAX_KNOWLEDGE_LINE_RANGE_LINES = 1000;

/**
 * Finds the lines that hold a text, however its letters, spaces and quotes are written. It counts every match
 * and answers one page of them. Where the store can, it keeps the documents from changing meanwhile.
 */
export async function searchKnowledgeDocuments(
  context: KnowledgeContext,
  input: KnowledgeDocumentSearchInput,
): Promise<KnowledgeDocumentSearchResult> {
  // Checked before the lock is taken, so wrong input never holds it.
  const options = normalizeSearchInput(input);
  const namespace = getKnowledgeNamespace(context);
  const search = () => searchKnowledgeDocumentsUnlocked(context, options);
  return namespace.withReadLock ? namespace.withReadLock(search) : search();
}

async function searchKnowledgeDocumentsUnlocked(
  context: KnowledgeContext,
  options: ReturnType<typeof normalizeSearchInput>,
): Promise<KnowledgeDocumentSearchResult> {
  const { query, documentId, beforeLines, afterLines, pageSize, offset } = options;
  // Query and lines must go through the same function, or texts that look alike would not compare
  // equal.
  const wanted = normalizeForSearch(query);
  const matches: KnowledgeDocumentSearchMatch[] = [];
  let documentsSearched = 0;
  let totalMatches = 0;

  for await (const document of readDocuments(context, documentId)) {
    documentsSearched += 1;
    const lines = splitLines(document.markdown);
    for (const [index, line] of lines.entries()) {
      // The normalized form serves the comparison alone; the match carries the line as written. A
      // line counts once, however often it holds the text.
      if (!normalizeForSearch(line).includes(wanted)) continue;
      totalMatches += 1;
      // Counting goes on when the page is full, which keeps totalMatches complete. With offset 2,
      // page size 2 and five matches, the first two are passed over, the third and fourth kept,
      // the fifth only counted.
      if (totalMatches <= offset || matches.length === pageSize) continue;
      // The start of the lines before is held at 0, because slice would count a negative one from
      // the end. The lines after need no such bound, as slice stops at the last line.
      matches.push({
        documentId: document.id,
        title: document.title,
        lineNumber: index + 1,
        line,
        before: numberLines(lines, Math.max(index - beforeLines, 0), index),
        after: numberLines(lines, index + 1, index + 1 + afterLines),
      });
    }
  }

  // An offset past the end stays as it is: with offset 7 and five matches this is 7, and there is
  // no more.
  const nextOffset = offset + matches.length;
  const hasMore = totalMatches > nextOffset;
  // matchesTruncated and maxMatches repeat hasMore and pageSize under another name. The cursor is
  // left out on the first page.
  return {
    query,
    documentsSearched,
    totalMatches,
    matchesTruncated: hasMore,
    maxMatches: pageSize,
    pageSize,
    ...(offset > 0 && { cursor: String(offset) }),
    ...(hasMore && { nextCursor: String(nextOffset) }),
    hasMore,
    matches,
  };
}

/** Word and web pages leave spaces and quotes that no keyboard types. The letters of a picture are no text. */
function normalizeForSearch(text: string): string {
  return text
    .replaceAll(/;base64,[a-z\d+/=]+/gi, ";base64,")
    .normalize("NFKC")
    .replaceAll(/\s+/g, " ")
    .replaceAll(/[‘’‚‛]/g, "'")
    .replaceAll(/[“”„‟]/g, '"')
    .toLowerCase();
}

/** One document when it is named, else all of them, the last changed first. */
async function* readDocuments(
  context: KnowledgeContext,
  documentId: string | undefined,
): AsyncGenerator<KnowledgeDocument, void, undefined> {
  // A missing document is an error when it was asked for by id, but is passed over when it came
  // from the list.
  if (documentId !== undefined) {
    yield await getRequiredKnowledgeDocument(context, documentId);
    return;
  }
  const summaries = await listKnowledgeDocuments(context);
  // Ten documents are read in groups of 4, 4 and 2. Promise.all keeps the order of each group, so
  // the matches follow the list, whichever read ends first. The next group is loaded only after
  // the search has gone through this one.
  for (let start = 0; start < summaries.length; start += KNOWLEDGE_SEARCH_READ_CONCURRENCY) {
    const group = summaries.slice(start, start + KNOWLEDGE_SEARCH_READ_CONCURRENCY);
    const documents = await Promise.all(group.map(({ id }) => getKnowledgeDocument(context, id)));
    // Without a lock a document may have been deleted since it was listed.
    yield* documents.filter((document) => document !== undefined);
  }
}

/** The lines from `startLine` to `endLine`, as far as the document has them. */
export async function readKnowledgeDocumentLines(
  context: KnowledgeContext,
  input: { documentId: string; startLine: number; endLine: number },
): Promise<KnowledgeDocumentLineRange> {
  // Read before the range is checked, so an unknown id is reported ahead of a wrong range.
  const document = await getRequiredKnowledgeDocument(context, input.documentId);
  const { startLine, endLine } = input;
  assertLineRange(startLine, endLine);
  const lines = splitLines(document.markdown);
  // The first line counts from 1 and slice from 0, hence startLine - 1. endLine needs no such
  // step, because slice leaves its end out.
  return {
    documentId: document.id,
    title: document.title,
    startLine,
    endLine: Math.min(endLine, lines.length),
    totalLines: lines.length,
    lines: numberLines(lines, startLine - 1, endLine),
  };
}

/**
 * Searching and reading both split here, so the line number of a match can be used to read around
 * it. A lone "\r" stays inside its line, and an empty text gives one empty line.
 */
function splitLines(markdown: string): string[] {
  return markdown.split(/\r?\n/);
}

/**
 * Here start counts from 0 and end is left out: from 3 to 5 gives the lines numbered 4 and 5.
 */
function numberLines(lines: string[], start: number, end: number): KnowledgeDocumentLine[] {
  return lines
    .slice(start, end)
    .map((content, index) => ({ lineNumber: start + index + 1, content }));
}

function normalizeSearchInput(input: KnowledgeDocumentSearchInput) {
  const { documentId, beforeLines = 0, afterLines = 0, maxMatches } = input;
  const query = readTrimmedString(input.query);
  if (!query) {
    throw createKnowledgeInputError("Knowledge document search query must be a non-empty string.");
  }
  assertIntegerBetween("beforeLines", beforeLines, 0, MAX_KNOWLEDGE_SEARCH_CONTEXT_LINES);
  assertIntegerBetween("afterLines", afterLines, 0, MAX_KNOWLEDGE_SEARCH_CONTEXT_LINES);
  // maxMatches counts only when pageSize isn't given, and goes unchecked otherwise.
  const pageSize = input.pageSize ?? maxMatches ?? DEFAULT_KNOWLEDGE_SEARCH_PAGE_SIZE;
  // The error has to name the field the caller used. With neither given, the default passes the
  // check and the name is never shown.
  const pageSizeName = input.pageSize === undefined ? "maxMatches" : "pageSize";
  assertIntegerBetween(pageSizeName, pageSize, 1, MAX_KNOWLEDGE_SEARCH_PAGE_SIZE);
  const offset = normalizeSearchCursor(input.cursor);
  return { query, documentId, beforeLines, afterLines, pageSize, offset };
}

/**
 * No cursor or a blank one starts at the first match. Signs, fractions and forms like "1e3" are
 * refused, since only digits pass.
 */
function normalizeSearchCursor(cursor: unknown = ""): number {
  const text = typeof cursor === "string" ? cursor.trim() : undefined;
  if (text === "") return 0;
  if (text === undefined || !/^[0-9]+$/.test(text)) {
    throw createKnowledgeInputError("cursor must be a non-negative integer offset.", { cursor });
  }
  // Leading zeros drop out, so "007" is 7. Past the safe integers a number may be rounded, and the
  // page would start at a different match than the text says.
  const offset = Number(text);
  if (Number.isSafeInteger(offset)) return offset;
  throw createKnowledgeInputError("cursor must be a safe non-negative integer offset.", { cursor });
}

/**
 * startLine is checked first, so that endLine is compared with a valid number.
 */
function assertLineRange(startLine: number, endLine: number): void {
  if (!Number.isInteger(startLine) || startLine < 1) {
    throw createKnowledgeInputError("startLine must be an integer greater than or equal to 1.", {
      startLine,
    });
  }
  if (!Number.isInteger(endLine) || endLine < startLine) {
    throw createKnowledgeInputError(
      "endLine must be an integer greater than or equal to startLine.",
      { startLine, endLine },
    );
  }
  if (endLine - startLine + 1 > MAX_KNOWLEDGE_LINE_RANGE_LINES) {
    throw createKnowledgeInputError("Knowledge document line range cannot exceed 1000 lines.", {
      startLine,
      endLine,
      maxLines: MAX_KNOWLEDGE_LINE_RANGE_LINES,
    });
  }
}
