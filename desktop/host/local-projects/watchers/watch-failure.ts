import { describeError } from "@orvanta/shared/errors";
import { readOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import type { FileWatchFailure } from "../types.ts";

/** Whether the system watches as many files as it may, as it often does on Linux beside an editor. */
export function isWatchLimit(error: unknown): boolean {
  return ["ENOSPC", "EMFILE"].includes((error as NodeJS.ErrnoException).code!);
}

export function describeWatchFailure(error: unknown): FileWatchFailure {
  if (!isWatchLimit(error)) {
    const orvantaI18n = readOrvantaI18nDescriptor(error);
    return { ok: false, errMessage: describeError(error), ...(orvantaI18n && { orvantaI18n }) };
  }
  return {
    ok: false,
    errMessage:
      "The system can't watch any more files. Press Refresh to see what other programs have changed.",
    orvantaI18n: { namespace: "desktop", key: "fileWatchLimitReached" },
  };
}
