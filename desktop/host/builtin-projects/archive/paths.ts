/** Which entries an archive may hold. Nothing of one may reach beyond the folder that it is unpacked into. */
import path from "node:path";

const LINK_TYPES = ["SymbolicLink", "Link"];
const ALLOWED_ARCHIVE_ENTRY_TYPES = ["File", "OldFile", "Directory", ...LINK_TYPES];

/** Such a file is marked by its path alone, and what is written in its place is not its content. */
const SPARSE_FILE_PATTERN = /(^|\/)GNUSparseFile\.\d+\//;

export const ESCAPING_LINK = "link escapes its root";

/** Fails where an entry is unsafe. */
export function assertSafeBuiltinProjectArchiveEntry(
  entryPath: string,
  entryType: string,
  linkPath?: string,
): void {
  const refuse = (reason: string): never => {
    throw createBuiltinProjectArchiveError(reason, entryPath);
  };
  const entry = normalizeBuiltinProjectArchivePath(entryPath);
  const isAllowed =
    ALLOWED_ARCHIVE_ENTRY_TYPES.includes(entryType) && !SPARSE_FILE_PATTERN.test(entryPath);
  if (entry === undefined || !isAllowed) return refuse("contains an unsafe entry");
  if (LINK_TYPES.includes(entryType) !== Boolean(linkPath)) {
    return refuse("contains an invalid link entry");
  }
  if (!linkPath) return;
  // What a symbolic link names begins at its own folder, what a hard link names at the top.
  const start = entryType === "SymbolicLink" ? path.posix.dirname(entry) : ".";
  if (!isRelative(linkPath) || !normalizeBuiltinProjectArchivePath(`${start}/${linkPath}`)) {
    refuse(ESCAPING_LINK);
  }
}

export function createBuiltinProjectArchiveError(reason: string, entryPath: string): Error {
  return new Error(`Built-in project archive ${reason}: ${entryPath}.`);
}

/** The path in its shortest form; nothing for an unsafe one. */
function normalizeBuiltinProjectArchivePath(value: string): string | undefined {
  if (!isRelative(value)) return undefined;
  const normalized = path.posix.normalize(value.replaceAll("\\", "/")).replace(/^\.\/(?=.)/, "");
  return /^\.\.(\/|$)/.test(normalized) ? undefined : normalized;
}

function isRelative(value: string): boolean {
  return value !== "" && !/^([a-z]:)?[\\/]/i.test(value);
}
