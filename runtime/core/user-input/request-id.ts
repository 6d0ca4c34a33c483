/**
 * The id of a question. It must come out the same whenever a paused run starts again, so it is built
 * from the run's workflow and id and from what asks.
 */
export function createQuestionId(
  metadata: Record<string, unknown> | undefined,
  ...asker: string[]
): string {
  return [
    toIdPart(metadata?.workflow, "workflow"),
    toIdPart(metadata?.runId, "run"),
    ...asker,
  ].join(":");
}

/**
 * A name as part of a question's id. Characters beyond ASCII are spelled out: two names in Chinese
 * must not share one id, or the answer to one question would count for the other.
 */
export function nameToIdPart(name: unknown, fallback: string): string {
  if (typeof name !== "string") return fallback;
  return toIdPart(name.trim().replace(/[\u{80}-\u{10ffff}]/gu, spellOut), fallback);
}

function spellOut(letter: string): string {
  return `u${letter.codePointAt(0)!.toString(16)}`;
}

function toIdPart(text: unknown, fallback: string): string {
  if (typeof text !== "string") return fallback;
  return text.trim().replace(/[^A-Za-z0-9_.:-]+/g, "-") || fallback;
}
