/**
 * Models differ in the settings that they take: many that reason refuse a temperature, which the
 * question classifier always sends. A setting that the vendor calls unsupported is left out, or goes by
 * its other name.
 */
import type { JsonBody } from "./protocol.ts";
import { ModelCallError } from "./model-call.ts";

const OTHER_NAMES = new Map<string, string | undefined>([
  ["temperature", undefined],
  ["top_p", undefined],
  ["top_k", undefined],
  ["presence_penalty", undefined],
  ["frequency_penalty", undefined],
  ["max_tokens", "max_completion_tokens"],
]);

/** The settings of a request that this failure is about. */
export function findRefusedSettings(failure: unknown, body: JsonBody): string[] {
  if (!(failure instanceof ModelCallError) || failure.statusCode !== 400) return [];
  const { message } = failure;
  if (!/support|deprecated/i.test(message)) return [];
  return [...OTHER_NAMES.keys()].filter(
    (name) => body[name] !== undefined && new RegExp(`\\b${name}\\b`).test(message),
  );
}

export function replaceRefusedSettings(body: JsonBody, refused: Iterable<string>): JsonBody {
  const accepted = { ...body };
  for (const name of refused) {
    const otherName = OTHER_NAMES.get(name);
    if (otherName) accepted[otherName] = accepted[name];
    delete accepted[name];
  }
  return accepted;
}
