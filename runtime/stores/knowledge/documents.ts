/** Documents as they are stored: one value each, and the summary that lists show. */
import { isRecord } from "@orvanta/shared/json";

import { createUnavailableWorkflowPersistentValueError } from "../key-values/index.ts";
import type { WorkflowKVNamespace } from "../key-values/types.ts";
import { createMissingKnowledgeDocumentError } from "./errors.ts";
import { normalizeKnowledgeDocumentId } from "./ids.ts";
import type { KnowledgeContext, KnowledgeDocument, KnowledgeDocumentSummary } from "./types.ts";

/**
 * The dot after "document" keeps these keys apart from the index, whose keys begin with
 * "knowledge.documents".
 */
export const KNOWLEDGE_DOCUMENT_KEY_PREFIX = "knowledge.document.";

/**
 * Includes the three dots of a shortened preview.
 */
const MAX_KNOWLEDGE_MARKDOWN_PREVIEW_LENGTH = 160;
/**
 * Bounds the work on a long text, whatever its length.
 */
const MAX_KNOWLEDGE_MARKDOWN_PREVIEW_SCAN_CODE_UNITS = 16 * 1024;

/**
 * Reading is all that is needed here, so a namespace and a mutation draft both fit.
 */
export type KnowledgeValues = Pick<WorkflowKVNamespace, "getValue">;

/** All knowledge of a workflow lies in the workflow's own namespace of persistent values. */
export function getKnowledgeNamespace({ persistentValue }: KnowledgeContext): WorkflowKVNamespace {
  if (persistentValue) return persistentValue.workflow;
  throw createUnavailableWorkflowPersistentValueError();
}

/** Nothing when there is no such document, or no longer. */
export async function getKnowledgeDocument(
  context: KnowledgeContext,
  documentId: string,
): Promise<KnowledgeDocument | undefined> {
  // The id is checked before the key is built, so a malformed id throws instead of looking like a
  // missing document.
  return readKnowledgeDocument(
    getKnowledgeNamespace(context),
    normalizeKnowledgeDocumentId(documentId),
  );
}

export async function getRequiredKnowledgeDocument(
  context: KnowledgeContext,
  documentId: string,
): Promise<KnowledgeDocument> {
  // Normalized here too, so that the error names the trimmed id.
  const id = normalizeKnowledgeDocumentId(documentId);
  const document = await getKnowledgeDocument(context, id);
  if (document) return document;
  throw createMissingKnowledgeDocumentError(id);
}

/**
 * Expects a normalized id. A stored value that lacks one of the five texts counts as no document
 * and raises no error.
 */
export async function readKnowledgeDocument(
  values: KnowledgeValues,
  id: string,
): Promise<KnowledgeDocument | undefined> {
  const value: unknown = await values.getValue(KNOWLEDGE_DOCUMENT_KEY_PREFIX + id);
  return hasTexts<KnowledgeDocument>(value, "id", "title", "markdown", "createdAt", "updatedAt")
    ? value
    : undefined;
}

/**
 * Index pages drop entries whose summary fails this check.
 */
export function isKnowledgeDocumentSummary(value: unknown): value is KnowledgeDocumentSummary {
  return hasTexts(value, "id", "title", "markdownPreview", "createdAt", "updatedAt");
}

/**
 * Empty strings pass; only the type is checked.
 */
function hasTexts<T extends object>(value: unknown, ...names: (keyof T & string)[]): value is T {
  return isRecord(value) && names.every((name) => typeof value[name] === "string");
}

/**
 * Index entries hold this copy, so it must be made anew whenever the document changes.
 */
export function createKnowledgeDocumentSummary(
  document: KnowledgeDocument,
): KnowledgeDocumentSummary {
  const { id, title, markdown, createdAt, updatedAt } = document;
  return {
    id,
    title,
    markdownPreview: createKnowledgeMarkdownPreview(markdown),
    createdAt,
    updatedAt,
  };
}

/** The beginning of the text in one line, without headings, emphasis, quotes, code and links. */
export function createKnowledgeMarkdownPreview(markdown: string): string {
  // A run of marks and blanks becomes one space: "# Title\n\n**Bold** text" gives "Title Bold
  // text".
  const preview = markdown
    .slice(0, MAX_KNOWLEDGE_MARKDOWN_PREVIEW_SCAN_CODE_UNITS)
    .replace(/[\s#*_`>[\]()]+/g, " ")
    .trim();
  return preview.length > MAX_KNOWLEDGE_MARKDOWN_PREVIEW_LENGTH
    ? `${preview.slice(0, MAX_KNOWLEDGE_MARKDOWN_PREVIEW_LENGTH - 3)}...`
    : preview;
}
