/*
 * Decides which texts can be ids of documents and index pages, and makes page ids from sequence
 * numbers.
 */
import { readTrimmedString } from "@orvanta/shared/json";

import { createKnowledgeInputError } from "./errors.ts";

/**
 * At most 128 characters, with no blank or slash.
 */
const ID = /^[A-Za-z0-9][A-Za-z0-9._-]{0,127}$/;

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

/** Sequence numbers are handed out once, so no page ever gets the id of another. */
export function createKnowledgeDocumentIndexPageId(sequence: number): string {
  // Base 36 keeps ids short: 35 gives "page-z", 36 gives "page-10".
  return `page-${sequence.toString(36)}`;
}
