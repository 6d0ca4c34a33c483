/** Readers of stored columns, and checks of the values that callers give. */
import { isRecord, tryParseJson } from "@orvanta/shared/json";

export type Row = Record<string, unknown>;

/** The parsed value of a text, null when it is no JSON; any other value as it is. */
export function parseJson(value: unknown): unknown {
  // A stored `null` and a text that is no JSON both come out as null; callers can't tell them
  // apart.
  return typeof value === "string" ? (tryParseJson(value) ?? null) : value;
}

/**
 * An empty text counts as a text and is kept; null, numbers and missing columns give the fallback.
 */
export function readTextColumn(row: Row, column: string, fallback = ""): string {
  const value = row[column];
  return typeof value === "string" ? value : fallback;
}

/**
 * A text of spaces counts as none: "  " gives undefined, and " a " gives "a".
 */
export function readOptionalTextColumn(row: Row, column: string): string | undefined {
  return readTextColumn(row, column).trim() || undefined;
}

export function readNumberColumn(row: Row, column: string): number {
  const value = row[column];
  return typeof value === "number" && Number.isFinite(value) ? value : 0;
}

export function readJsonRecordColumn(row: Row, column: string): Record<string, unknown> {
  const value = parseJson(readTextColumn(row, column, "{}"));
  return isRecord(value) ? value : {};
}

/**
 * Rounds first, then clamps: between 1 and 50, 2.6 gives 3 and 80 gives 50. NaN, infinities and
 * texts give the minimum.
 */
export function normalizeLimit(value: unknown, minimum: number, maximum: number): number {
  if (typeof value !== "number" || !Number.isFinite(value)) return minimum;
  return Math.min(Math.max(Math.round(value), minimum), maximum);
}

export function normalizeOffset(value: unknown): number {
  if (typeof value !== "number" || !Number.isFinite(value)) return 0;
  return Math.max(Math.trunc(value), 0);
}

export function requireNonEmptyText(text: string, label: string): string {
  const trimmed = text.trim();
  if (trimmed === "") throw new Error(`${label} must not be empty.`);
  return trimmed;
}

export function requireValidDate(value: Date | string | number | undefined, label: string): Date {
  // A null at runtime would become 1970 without the NaN. The result is a new object, even for a
  // given Date.
  const date = new Date(value ?? NaN);
  if (Number.isNaN(date.getTime())) throw new Error(`${label} is invalid.`);
  return date;
}
