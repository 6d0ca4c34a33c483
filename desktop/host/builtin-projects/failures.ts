import { readRequestFailure } from "@orvanta/shared/http-request";
import {
  readOrvantaI18nDescriptor,
  type MessageKey,
  type OrvantaI18nDescriptor,
} from "@orvanta/shared/i18n";

/** The message of a failure, with that of its cause where it says more. */
export function formatError(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  if (!(error.cause instanceof Error)) return error.message;
  const cause = readRequestFailure(error.cause);
  return cause && cause !== error.message ? `${error.message} (${cause})` : error.message;
}

/** A failure as the user reads it: in its own words where it has some, else behind those of the key. */
export function describeFailure(error: unknown, key: MessageKey<"desktop">): OrvantaI18nDescriptor {
  const values = { detail: formatError(error) };
  return readOrvantaI18nDescriptor(error) ?? { namespace: "desktop", key, values };
}

export function isMissing(error: unknown): boolean {
  return (error as NodeJS.ErrnoException).code === "ENOENT";
}
