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
  ["stream_options", undefined],
]);

/** The settings of a request that this failure is about. */
export function findRefusedSettings(failure: unknown, body: JsonBody): string[] {
  if (!(failure instanceof ModelCallError)) return [];
  const { message, statusCode } = failure;
  const named = [...OTHER_NAMES.keys()].filter(
    (name) => body[name] !== undefined && new RegExp(`\\b${name}\\b`).test(message),
  );
  // This one only asks for the count of tokens. Who doesn't know it may not even name it.
  const isUnknown = statusCode === 422 || named.includes("stream_options");
  if (isUnknown && body.stream_options !== undefined) return ["stream_options"];
  const isRefused = /support|deprecated|\bonly\b.+\ballowed\b/i.test(message);
  return statusCode === 400 && isRefused ? named : [];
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
