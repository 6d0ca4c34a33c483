/** Read the fields of the agent's records, each of which may be missing or anything else. */
const STATUSES = ["running", "success", "failed"] as const;

export type ActivityStatus = (typeof STATUSES)[number];

/** On one line. */
export function normalizeSummaryText(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}

/** The text on one line; nothing for a blank one and for any other value. */
export function readString(value: unknown): string | undefined {
  return typeof value === "string" ? normalizeSummaryText(value) || undefined : undefined;
}

/** The first of the fields that holds a text. */
export function readFirstString(
  record: Record<string, unknown>,
  ...keys: string[]
): string | undefined {
  for (const key of keys) {
    const text = readString(record[key]);
    if (text) return text;
  }
  return undefined;
}

export function readArray(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

export function readStatus(value: unknown): ActivityStatus | undefined {
  return STATUSES.find((status) => status === value);
}
