/** Looks through a whole archive before anything of it is written. */
import { closeSync, openSync, readSync } from "node:fs";
import { Parser, type ReadEntry } from "tar";
import { assertSafeBuiltinProjectArchiveEntry } from "./paths.ts";

const BUILTIN_PROJECT_ARCHIVE_MAX_ENTRIES = 200_000;
const BUILTIN_PROJECT_ARCHIVE_MAX_EXPANDED_BYTES = 4 * 1024 ** 3;

const READ_BYTES = 1024 ** 2;

/** Fails with the first entry that can't be accepted. It holds up its thread until it has ended. */
export function validateBuiltinProjectArchive(
  archivePath: string,
  {
    maxEntries = BUILTIN_PROJECT_ARCHIVE_MAX_ENTRIES,
    maxExpandedBytes = BUILTIN_PROJECT_ARCHIVE_MAX_EXPANDED_BYTES,
  } = {},
): void {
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
      throw new Error("Built-in project archive exceeds the maximum expanded size.");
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
  const file = openSync(archivePath, "r");
  try {
    const buffer = Buffer.allocUnsafe(READ_BYTES);
    for (let size; (size = readSync(file, buffer)) > 0;) parser.write(buffer.subarray(0, size));
    parser.end();
  } finally {
    closeSync(file);
  }
  if (violation !== undefined) throw violation;
}
