import { getRunStatusTone } from "../../model/runs/index.ts";
import type { Tone } from "../../kit/theme/index.ts";

const TONES: Record<string, Tone> = {
  success: "success",
  failed: "danger",
  timed_out: "danger",
  running: "running",
  waiting: "waiting",
  waiting_for_input: "waiting",
};

/**
 * The tone of a run, a timer, an item of output, or a node or edge of the diagram. What was ended on purpose
 * has none, nor has what did not begin or what nobody knows.
 */
export function getStatusTone(status: string | null | undefined): Tone | undefined {
  return status && Object.hasOwn(TONES, status) ? TONES[status] : undefined;
}

/** Where the state stands in words, a run that was ended on purpose is told as one that has not succeeded. */
export function getStatusBadgeTone(status: string): Tone | undefined {
  return getStatusTone(status) ?? (getRunStatusTone(status) === "danger" ? "danger" : undefined);
}
