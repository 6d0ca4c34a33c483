import { readRequestFailure } from "@orvanta/shared/http-request";

/** The message of a failure, with that of its cause where it says more. */
export function formatError(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  if (!(error.cause instanceof Error)) return error.message;
  const cause = readRequestFailure(error.cause);
  return cause && cause !== error.message ? `${error.message} (${cause})` : error.message;
}

export function isMissing(error: unknown): boolean {
  return (error as NodeJS.ErrnoException).code === "ENOENT";
}
