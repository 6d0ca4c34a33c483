import { readRequestFailure } from "@orvanta/shared/http-request";
import { readOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import type { BuiltinProjectState } from "./types.ts";

/** By the key of the same message for users. */
const FAILURES = {
  builtinUpdateCheckFailedDetails: "Unable to check built-in project updates",
  builtinInstalledStateReadFailedDetails: "Unable to read the installed built-in project state",
  builtinInstallFailedDetails: "Unable to install built-in project",
  builtinDependencyInstallFailedDetails: "Unable to install built-in project dependencies",
  builtinSourceLoadFailedDetails: "Unable to load the built-in project source",
};

/** The message of a failure, with that of its cause where it says more. */
export function formatError(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  if (!(error.cause instanceof Error)) return error.message;
  const cause = readRequestFailure(error.cause);
  return cause && cause !== error.message ? `${error.message} (${cause})` : error.message;
}

/** A failed state, in the failure's own words where it has some to translate. */
export function describeFailure(
  error: unknown,
  key: keyof typeof FAILURES,
): Pick<BuiltinProjectState, "error" | "errorI18n"> & { status: "failed" } {
  const detail = formatError(error);
  const errorI18n = readOrvantaI18nDescriptor(error) ?? {
    namespace: "desktop",
    key,
    values: { detail },
  };
  return { status: "failed", error: `${FAILURES[key]}: ${detail}`, errorI18n };
}

export function isMissing(error: unknown): boolean {
  return (error as NodeJS.ErrnoException).code === "ENOENT";
}
