/**
 * The page's own storage, which keeps what a user chose for a view across restarts. Nothing that goes
 * wrong with it reaches them: what can't be read is absent, and what can't be written holds until the
 * page closes.
 */
import { isRecord, tryParseJson } from "../json/index.ts";

export function readStoredText(key: string): string | null {
  try {
    return globalThis.localStorage?.getItem(key) ?? null;
  } catch {
    return null;
  }
}

/** The record under the key; an empty one where there is none. */
export function readStoredRecord(key: string): Record<string, unknown> {
  const stored = tryParseJson(readStoredText(key) ?? "");
  return isRecord(stored) ? stored : {};
}

export function storeText(key: string, text: string): void {
  try {
    globalThis.localStorage?.setItem(key, text);
  } catch {
    // Full or switched off.
  }
}

export function removeStoredText(key: string): void {
  try {
    globalThis.localStorage?.removeItem(key);
  } catch {
    // Switched off: there is nothing to remove.
  }
}
