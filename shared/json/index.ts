/** Any value that JSON text can hold. */
export type JsonValue =
  null | boolean | number | string | JsonValue[] | { [key: string]: JsonValue };

export type JsonRecord = { [key: string]: JsonValue };

/** The form in which a record arrives after it crossed a boundary as JSON text: dates are texts. */
export type AsJson<T> = T extends Date
  ? string
  : T extends (...args: never[]) => unknown
    ? never
    : T extends object
      ? { [K in keyof T]: AsJson<T[K]> }
      : T;

/** A plain keyed object: neither null nor a list. */
export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

/** The text as it is; nothing for any other value. */
export function readRawString(value: unknown): string | undefined {
  return typeof value === "string" ? value : undefined;
}

/** The text as it is, blanks around it included; nothing for a blank one and for any other value. */
export function readFilledString(value: unknown): string | undefined {
  return typeof value === "string" && value.trim() !== "" ? value : undefined;
}

/** The trimmed text; nothing for a blank one and for any other value. */
export function readTrimmedString(value: unknown): string | undefined {
  return typeof value === "string" ? value.trim() || undefined : undefined;
}

/** The number; nothing for one without end and for any other value. */
export function readNumber(value: unknown): number | undefined {
  return typeof value === "number" && Number.isFinite(value) ? value : undefined;
}

/** The record without its absent fields, so that it equals what comes back from JSON. */
export function definedFields<T extends object>(record: T): T {
  return Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as T;
}

/** The value of a file's text, which some editors begin with a byte order mark. */
export function parseJsonFile(text: string): unknown {
  return JSON.parse(text.startsWith("\uFEFF") ? text.slice(1) : text);
}

/** The value of a JSON text, or nothing where the text is no JSON. */
export function tryParseJson(text: string): unknown {
  try {
    return parseJsonFile(text);
  } catch {
    return undefined;
  }
}

/** The entries that are texts under a name that is not blank. */
export function sanitizeStringRecord(value: unknown): Record<string, string> {
  if (!isRecord(value)) return {};
  return Object.fromEntries(
    Object.entries(value).filter(
      (entry): entry is [string, string] => entry[0].trim() !== "" && typeof entry[1] === "string",
    ),
  );
}

/** Whether a text can be a JSON object or list, told by its ends. */
export function looksLikeJson(text: string): boolean {
  const trimmed = text.trim();
  return (
    (trimmed.startsWith("{") && trimmed.endsWith("}")) ||
    (trimmed.startsWith("[") && trimmed.endsWith("]"))
  );
}
