export { explainDiskFailure } from "./disk-failure.ts";

/** What a failure says of itself. Anything can be thrown, also what is no error. */
export function describeError(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
