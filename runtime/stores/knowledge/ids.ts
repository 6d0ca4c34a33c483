import { readTrimmedString } from "@orvanta/shared/json";

import { createKnowledgeInputError } from "./errors.ts";

const ID = /^[A-Za-z0-9][A-Za-z0-9._-]{0,127}$/;
const MAX_TITLE_PART_LENGTH = 72;

export function isKnowledgeId(value: unknown): value is string {
  return typeof value === "string" && ID.test(value);
}

export function normalizeKnowledgeDocumentId(documentId: unknown): string {
  const id = readTrimmedString(documentId);
  if (isKnowledgeId(id)) return id;
  throw createKnowledgeInputError(
    "Knowledge document id must start with a letter or number and contain only letters, numbers, dot, underscore, or dash.",
    { documentId },
  );
}

/** The title in small letters and dashes, with a few random characters that make it unique. */
export function createKnowledgeDocumentId(title: string): string {
  const titlePart = title
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9._-]+/g, "-")
    // An id begins with a letter or a digit.
    .replace(/^[._-]+|-+$/g, "")
    .slice(0, MAX_TITLE_PART_LENGTH);
  return `${titlePart || "document"}-${Math.random().toString(36).slice(2, 8)}`;
}

/** Sequence numbers are handed out once, so no page ever gets the id of another. */
export function createKnowledgeDocumentIndexPageId(sequence: number): string {
  return `page-${sequence.toString(36)}`;
}
