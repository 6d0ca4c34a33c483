/*
 * Checks shared by the operations on the fields of a request; what does not fit is thrown as a
 * validation error.
 */
import { validationError } from "./errors.ts";

const MAX_NAME_LENGTH = 200;

export function assertAllowedFields(
  record: Record<string, unknown>,
  allowed: readonly string[],
): void {
  const field = Object.keys(record).find((name) => !allowed.includes(name));
  if (field !== undefined) {
    throw validationError(`Unsupported host configuration field "${field}".`);
  }
}

/** Trimmed. */
export function readOptionalString(value: unknown, field: string): string | undefined {
  // Undefined alone counts as absent; null and other non-strings become "" and are refused, like
  // blank text.
  if (value === undefined) return undefined;
  const text = typeof value === "string" ? value.trim() : "";
  if (text === "") throw validationError(`${field} must be a non-empty string.`);
  if (text.length > MAX_NAME_LENGTH) {
    throw validationError(`${field} must not exceed ${MAX_NAME_LENGTH} characters.`);
  }
  return text;
}
