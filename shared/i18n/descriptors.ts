import { isRecord, readTrimmedString } from "../json/index.ts";
import type { MessageNamespace, OrvantaI18nDescriptor } from "./types.ts";

/** Named here once more, so that a descriptor is checked without loading a text. */
const NAMESPACES: Record<MessageNamespace, true> = {
  common: true,
  desktop: true,
  serverWeb: true,
  server: true,
  cli: true,
  permissions: true,
};

/** Where a failure may hold the failure that it comes from, in the order of the search. */
const INNER_FAILURES = ["workflowError", "error", "data", "cause"] as const;

/** Refuses a descriptor that is written out with a key that no catalog has. */
type KnownKey<Holder> = Holder extends { orvantaI18n: { key: infer Key } }
  ? string extends Key
    ? unknown
    : { orvantaI18n: OrvantaI18nDescriptor }
  : unknown;

/** An error with an English message, and a descriptor by which each reader shows it in their language. */
export class OrvantaLocalizedError extends Error {
  override readonly name = "OrvantaLocalizedError";
  declare readonly orvantaI18n?: OrvantaI18nDescriptor;

  constructor(message: string, descriptor?: OrvantaI18nDescriptor) {
    super(message);
    if (descriptor) this.orvantaI18n = descriptor;
  }
}

/**
 * Makes the error from anything that holds a descriptor: one written out by the caller, or the
 * answer of another process.
 *
 *     createOrvantaLocalizedError(`File exceeds the upload limit: ${path}`, {
 *       orvantaI18n: { namespace: "desktop", key: "importFileTooLarge", values: { path } },
 *     })
 */
export function createOrvantaLocalizedError<const Holder>(
  message: string,
  holder: Holder & KnownKey<Holder>,
): OrvantaLocalizedError {
  return new OrvantaLocalizedError(message, readOrvantaI18nDescriptor(holder));
}

export function isOrvantaI18nDescriptor(value: unknown): value is OrvantaI18nDescriptor {
  return (
    isRecord(value) &&
    typeof value.namespace === "string" &&
    Object.hasOwn(NAMESPACES, value.namespace) &&
    typeof value.key === "string" &&
    value.key.trim() !== "" &&
    (value.values === undefined || isRecord(value.values))
  );
}

/** The first descriptor in a failure, or in the failures that it comes from. */
export function readOrvantaI18nDescriptor(value: unknown): OrvantaI18nDescriptor | undefined {
  return searchFailure(value, ["metadata", ...INNER_FAILURES], (candidate) => {
    if (isOrvantaI18nDescriptor(candidate)) return candidate;
    if (!isRecord(candidate) || !isOrvantaI18nDescriptor(candidate.orvantaI18n)) return undefined;
    return candidate.orvantaI18n;
  });
}

/** The first message in a failure, or in the failures that it comes from. */
export function readErrorMessage(value: unknown): string | undefined {
  return searchFailure(value, INNER_FAILURES, (candidate) =>
    isRecord(candidate)
      ? (readTrimmedString(candidate.message) ?? readTrimmedString(candidate.errMessage))
      : readTrimmedString(candidate),
  );
}

/** Depth first, in the order of the fields; a failure that holds itself ends the search. */
function searchFailure<Found>(
  candidate: unknown,
  fields: readonly string[],
  read: (candidate: unknown) => Found | undefined,
  visited = new Set<unknown>(),
): Found | undefined {
  const found = read(candidate);
  if (found !== undefined || !isRecord(candidate) || visited.has(candidate)) return found;
  visited.add(candidate);
  for (const field of fields) {
    const inner = searchFailure(candidate[field], fields, read, visited);
    if (inner !== undefined) return inner;
  }
  return undefined;
}
