import { OrvantaLocalizedError, type MessageKey } from "@orvanta/shared/i18n";

interface DiskFailure {
  codes: string[];
  key: MessageKey<"desktop">;
  message: string;
}

const FAILURES: DiskFailure[] = [
  {
    codes: ["ENOSPC", "EDQUOT"],
    key: "diskFull",
    message: "The disk is full. Free some space, then try again.",
  },
  {
    codes: ["EROFS"],
    key: "diskReadOnly",
    message: "This disk is read-only. Make it writable, or use a folder on another one.",
  },
];

/** What a disk does not take is told in words, not by a code. Every other failure stays as it is. */
export function explainDiskFailure(error: unknown): unknown {
  const { code, syscall } = (error ?? {}) as NodeJS.ErrnoException;
  const failure = FAILURES.find(({ codes }) => codes.includes(code!));
  // Linux also says so where it can't watch any more files.
  if (!failure || syscall === "watch") return error;
  return new OrvantaLocalizedError(failure.message, { namespace: "desktop", key: failure.key });
}
