/** What the page's own records are made of: their ids and their times, which are ISO-8601 texts. */

export type RecordIdPrefix = "conv" | "msg" | "req" | "run" | "queue" | "output-item";

export function createId(prefix: RecordIdPrefix): string {
  return `${prefix}-${crypto.randomUUID()}`;
}

export function readCurrentTime(): string {
  return new Date().toISOString();
}

/** A text that reads as a time, as it is; else the fallback, or the current time. */
export function normalizeIsoString(value: unknown, fallback = readCurrentTime()): string {
  return typeof value === "string" && !Number.isNaN(Date.parse(value)) ? value : fallback;
}

/** Never below 0; the fallback where one of the two is no time. */
export function measureDuration<Fallback>(
  startedAt: string | undefined,
  endedAt: string,
  fallback: Fallback,
): number | Fallback {
  const durationMs = Date.parse(endedAt) - Date.parse(startedAt ?? "");
  return Number.isNaN(durationMs) ? fallback : Math.max(0, durationMs);
}
