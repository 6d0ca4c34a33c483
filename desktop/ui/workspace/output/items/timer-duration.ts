import { formatDuration } from "../../../model/diagnostics/index.ts";

/** Exact enough for something short: `250ms`, `1.50s`, `1m 1s`. */
export function formatTimerDuration(ms: number | undefined): string {
  if (ms === undefined || !Number.isFinite(ms)) return "--";
  if (ms < 60_000) return formatDuration(ms);
  return `${Math.floor(ms / 60_000)}m ${Math.floor(ms / 1000) % 60}s`;
}
