/** Reads what callers give: programs, the desktop's pages and boards. */
import { readTrimmedString } from "@orvanta/shared/json";

import { createKnowledgeInputError } from "./errors.ts";

/**
 * Callers store the trimmed text this returns, not what was passed in. A title without any text
 * throws.
 */
export function normalizeKnowledgeDocumentTitle(title: unknown): string {
  const trimmed = readTrimmedString(title);
  if (trimmed) return trimmed;
  throw createKnowledgeInputError("Knowledge document title must be a non-empty string.");
}

/**
 * Checks the type alone: an empty string passes, and the text comes back untouched.
 */
export function normalizeKnowledgeDocumentMarkdown(markdown: unknown): string {
  if (typeof markdown === "string") return markdown;
  throw createKnowledgeInputError("Knowledge document markdown must be a string.");
}

/**
 * Both bounds are allowed. Fractions, NaN and numeric text such as "1" fail too.
 */
export function assertIntegerBetween(
  name: string,
  value: number,
  minimum: number,
  maximum: number,
): void {
  if (Number.isInteger(value) && value >= minimum && value <= maximum) return;
  throw createKnowledgeInputError(`${name} must be an integer between ${minimum} and ${maximum}.`, {
    [name]: value,
  });
}
