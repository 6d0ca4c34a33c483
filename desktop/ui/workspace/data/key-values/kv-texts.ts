/*
 * Turns stored values and their byte sizes into display text.
 */
import { formatNumber } from "@orvanta/shared/i18n/page";
import { formatOutputJson } from "../../../model/output/index.ts";

/** A text as it is, everything else as JSON. */
export function formatKVValue(value: unknown): string {
  return typeof value === "string" ? value : formatOutputJson(value);
}

export function formatKVSize(bytes: number): string {
  if (bytes < 1024) return `${formatNumber(bytes)} B`;
  // Rounds up to whole kilobytes: 1025 bytes read as 2 KB, 1048575 as 1024 KB.
  if (bytes < 1024 * 1024) return `${formatNumber(Math.ceil(bytes / 1024))} KB`;
  return `${formatNumber(bytes / (1024 * 1024), { maximumFractionDigits: 1 })} MB`;
}
