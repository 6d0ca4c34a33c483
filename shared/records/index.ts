/** What the page's own records are made of: their ids and their times, which are ISO-8601 texts. */

type RecordIdPrefix = "conv" | "msg" | "req" | "run" | "queue" | "output-item";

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

/** For sorting; times are compared as texts. */
export function compareNewestFirst(left: string, right: string): number {
  if (left === right) return 0;
  return left < right ? 1 : -1;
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
