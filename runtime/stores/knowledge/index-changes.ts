/** Plans how the index follows a change of one document: at most three pages and the meta value. */
import {
  KNOWLEDGE_DOCUMENT_INDEX_KEY,
  KNOWLEDGE_DOCUMENT_INDEX_LOCATOR_KEY_PREFIX,
  KNOWLEDGE_DOCUMENT_INDEX_PAGE_KEY_PREFIX,
  KNOWLEDGE_DOCUMENT_INDEX_PAGE_SIZE,
  KNOWLEDGE_DOCUMENT_INDEX_VERSION,
  readKnowledgeDocumentIndexMeta,
  readKnowledgeDocumentIndexPage,
  readPageWithoutKnowledgeDocument,
  walkKnowledgeDocumentIndexPages,
  withKnowledgeDocumentIndexNextPageId,
} from "./document-index.ts";
import type { KnowledgeDocumentIndexMeta, PlacedIndexPage } from "./document-index.ts";
import { createKnowledgeDocumentSummary } from "./documents.ts";
import { createKnowledgeDocumentIndexError } from "./errors.ts";
import { createKnowledgeDocumentIndexPageId } from "./ids.ts";
import type { KnowledgeMutationDraft } from "./mutation-draft.ts";
import type { KnowledgeDocument } from "./types.ts";

const version = KNOWLEDGE_DOCUMENT_INDEX_VERSION;

/**
 * Does not check whether the document is already listed; the caller must, or it would get a second
 * entry. The total is raised here because putInFront takes it over unchanged.
 */
export async function addToKnowledgeIndex(
  draft: KnowledgeMutationDraft,
  document: KnowledgeDocument,
): Promise<void> {
  const meta = await readKnowledgeDocumentIndexMeta(draft);
  const head = await prepareKnowledgeDocumentHeadPage(draft, meta);
  await putInFront(draft, document, head, { ...meta, total: meta.total + 1 });
}

/**
 * Takes the entry out of its page and puts a new one in front, so the total stays the same while
 * the sequence grows.
 */
export async function moveToFrontOfKnowledgeIndex(
  draft: KnowledgeMutationDraft,
  document: KnowledgeDocument,
): Promise<void> {
  const meta = await readKnowledgeDocumentIndexMeta(draft);
  const old = await readPageWithoutKnowledgeDocument(draft, document.id);
  // Within the first page one write does both. Even a full page has room, as its 128 entries are
  // down to 127.
  if (old.pageId === meta.headPageId) return putInFront(draft, document, old, meta);

  let head = await prepareKnowledgeDocumentHeadPage(draft, meta);
  await changePage(draft, old);
  if (old.page.entries.length === 0) {
    const previous = await unlinkPage(draft, meta, old, document.id);
    // When the page before the empty one is also the head, its new link and the new entry must go
    // into one value. Writing the earlier copy of the head would bring back the link to the empty
    // page. Example: "page-2" leads to "page-1", which held only this document; "page-2" then
    // loses its link and gains the entry.
    if (previous.pageId === head.pageId) head = previous;
    else await changePage(draft, previous);
  }
  return putInFront(draft, document, head, meta);
}

/**
 * The sequence stays as it is, so numbers of removed entries are not handed out again.
 */
export async function removeFromKnowledgeIndex(
  draft: KnowledgeMutationDraft,
  id: string,
): Promise<void> {
  const meta = await readKnowledgeDocumentIndexMeta(draft);
  const old = await readPageWithoutKnowledgeDocument(draft, id);
  await changePage(draft, old);

  const { nextSequence } = meta;
  const total = Math.max(meta.total - 1, 0);
  // Reading the meta value demands a head page exactly when the total is above 0, so the last
  // removal must drop it.
  let headPageId = total > 0 ? meta.headPageId : undefined;
  if (headPageId && old.page.entries.length === 0) {
    // An empty first page is skipped by starting at its successor, without a walk. Any other empty
    // page needs the one before it changed.
    if (old.pageId === headPageId) headPageId = old.page.nextPageId;
    else await changePage(draft, await unlinkPage(draft, meta, old, id));
    if (!headPageId) {
      throw createKnowledgeDocumentIndexError(id, "would leave an unreachable index page");
    }
  }
  await draft.change(KNOWLEDGE_DOCUMENT_INDEX_KEY, {
    version,
    total,
    nextSequence,
    ...(headPageId && { headPageId }),
  });
  // The namespace offers no deletion, so a marker replaces the locator. It has no page id and
  // therefore does not count as active; adding the document again overwrites it.
  await draft.change(KNOWLEDGE_DOCUMENT_INDEX_LOCATOR_KEY_PREFIX + id, {
    version,
    deleted: true,
    deletedAt: new Date().toISOString(),
  });
}

/** The page that takes the next entry: the first one, or a new one before it when that is full. */
async function prepareKnowledgeDocumentHeadPage(
  draft: KnowledgeMutationDraft,
  { headPageId, nextSequence }: KnowledgeDocumentIndexMeta,
): Promise<PlacedIndexPage> {
  const head = headPageId && (await readKnowledgeDocumentIndexPage(draft, headPageId));
  if (head && head.page.entries.length < KNOWLEDGE_DOCUMENT_INDEX_PAGE_SIZE) return head;
  // The id uses the number that putInFront hands out next, so with nextSequence at 35 the page is
  // "page-10". Nothing is written yet; putInFront does that.
  return {
    pageId: createKnowledgeDocumentIndexPageId(nextSequence + 1),
    page: withKnowledgeDocumentIndexNextPageId({ version, entries: [] }, headPageId),
  };
}

/**
 * Expects a page with room for one more entry, which becomes the first page whatever the meta
 * value named before.
 */
async function putInFront(
  draft: KnowledgeMutationDraft,
  document: KnowledgeDocument,
  { pageId, page }: PlacedIndexPage,
  meta: KnowledgeDocumentIndexMeta,
): Promise<void> {
  // Despite its name, nextSequence holds the last number used: 4 there means that this entry gets
  // 5.
  const sequence = meta.nextSequence + 1;
  const entry = { summary: createKnowledgeDocumentSummary(document), sequence };
  // The page goes first, then the meta value that names it, then the locator.
  await changePage(draft, { pageId, page: { ...page, entries: [entry, ...page.entries] } });
  await draft.change(KNOWLEDGE_DOCUMENT_INDEX_KEY, {
    ...meta,
    nextSequence: sequence,
    headPageId: pageId,
  });
  await draft.change(KNOWLEDGE_DOCUMENT_INDEX_LOCATOR_KEY_PREFIX + document.id, {
    version,
    pageId,
    sequence,
  });
}

/** The page before an empty one, leading past it. Finding it is the only walk that a change makes. */
async function unlinkPage(
  draft: KnowledgeMutationDraft,
  { headPageId }: KnowledgeDocumentIndexMeta,
  empty: PlacedIndexPage,
  documentId: string,
): Promise<PlacedIndexPage> {
  // Callers never pass the first page as the empty one, since nothing leads to it. With "page-3",
  // "page-2" and "page-1" in a row and "page-2" empty, this returns "page-3" leading to "page-1".
  // The caller has to write it.
  for await (const { pageId, page } of walkKnowledgeDocumentIndexPages(draft, headPageId)) {
    if (page.nextPageId === empty.pageId) {
      return { pageId, page: withKnowledgeDocumentIndexNextPageId(page, empty.page.nextPageId) };
    }
  }
  throw createKnowledgeDocumentIndexError(documentId, "cannot unlink an empty index page");
}

function changePage(
  draft: KnowledgeMutationDraft,
  { pageId, page }: PlacedIndexPage,
): Promise<void> {
  return draft.change(KNOWLEDGE_DOCUMENT_INDEX_PAGE_KEY_PREFIX + pageId, page);
}
