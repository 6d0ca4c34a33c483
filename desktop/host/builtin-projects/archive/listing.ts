/** Looks through a whole archive before anything of it is written. */
import { Parser, type ReadEntry } from "tar";
import { assertSafeBuiltinProjectArchiveEntry } from "./paths.ts";
import { readBuiltinProjectArchive } from "./reading.ts";

const BUILTIN_PROJECT_ARCHIVE_MAX_ENTRIES = 200_000;
const BUILTIN_PROJECT_ARCHIVE_MAX_EXPANDED_BYTES = 4 * 1024 ** 3;
/** What an entry may take beside its content: its path, and what fills up the last block. */
const MAX_HEADER_BYTES = 4096;

/** Fails with the first entry that can't be accepted. */
export async function validateBuiltinProjectArchive(
  archivePath: string,
  {
    maxEntries = BUILTIN_PROJECT_ARCHIVE_MAX_ENTRIES,
    maxExpandedBytes = BUILTIN_PROJECT_ARCHIVE_MAX_EXPANDED_BYTES,
  } = {},
): Promise<void> {
  const maxArchiveBytes = maxExpandedBytes + maxEntries * MAX_HEADER_BYTES;
  let archiveBytes = 0;
  let count = 0;
  let expandedBytes = 0;
  let violation: unknown;

  const check = ({ path, size, type, linkpath }: ReadEntry) => {
    count += 1;
    if (count > maxEntries) throw new Error("Built-in project archive contains too many entries.");
    if (!Number.isInteger(size) || size < 0) {
      throw new Error(`Built-in project archive entry has an invalid size: ${path}.`);
    }
    expandedBytes += size;
    if (expandedBytes > maxExpandedBytes || !Number.isSafeInteger(expandedBytes)) {
      throw createTooLargeError();
    }
    assertSafeBuiltinProjectArchiveEntry(path, type, linkpath);
  };
  const look = (entry: ReadEntry) => {
    try {
      if (violation === undefined) check(entry);
    } catch (error) {
      violation = error;
    }
    entry.resume();
  };

  const parser = new Parser({ strict: true, onReadEntry: look });
  // What the reader doesn't know it leaves out, so that it would be missing from the project without a word.
  parser.on("ignoredEntry", look);
  await readBuiltinProjectArchive(archivePath, parser, (size) => {
    archiveBytes += size;
    if (archiveBytes > maxArchiveBytes) throw createTooLargeError();
  });
  if (violation !== undefined) throw violation;
}

function createTooLargeError(): Error {
  return new Error("Built-in project archive exceeds the maximum expanded size.");
}
