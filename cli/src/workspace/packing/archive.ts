import { randomUUID } from "node:crypto";
import { closeSync, createWriteStream, fstatSync, openSync, readSync, statSync } from "node:fs";
import { rm } from "node:fs/promises";
import path from "node:path";
import { pipeline } from "node:stream/promises";
import { createGzip } from "node:zlib";
import { renamePath } from "@orvanta/shared/rename";
import { Header, type HeaderData } from "tar/header";
import { Pax } from "tar/pax";
import { removeWhenInterrupted } from "../left-files.ts";

export interface ArchiveFile {
  /** Where the file stands in the archive, with "/" between the segments. */
  name: string;
  absolutePath: string;
}

const PIECE_BYTES = 256 * 1024;
const BLOCK_BYTES = 512;

/**
 * Writes a gzip-compressed tar file, the same on every system. It holds the files and the folders on
 * the way to them. Whatever stood at its place stays there until the archive is complete.
 */
export async function writeArchive(
  archivePath: string,
  files: readonly ArchiveFile[],
): Promise<void> {
  // The rename below would put the archive in the place of a device such as "/dev/null".
  if (statSync(archivePath, { throwIfNoEntry: false })?.isFile() === false) {
    throw new Error(`${archivePath} is not a regular file.`);
  }
  const temporary = `${archivePath}.${randomUUID()}.tmp`;
  removeWhenInterrupted(temporary);
  try {
    const pieces = joinPieces(packFiles(files));
    // The project's secrets may be among the files.
    const target = createWriteStream(temporary, { flags: "wx", mode: 0o600 });
    await pipeline(pieces, createGzip({ chunkSize: PIECE_BYTES }), target);
    await renamePath(temporary, archivePath);
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {}); // The first failure is the one to tell.
    throw error;
  }
}

/** Synchronous, which takes a tenth of the time for the small files that projects consist of. */
function* packFiles(files: readonly ArchiveFile[]): Generator<Uint8Array> {
  for (const folder of listFolders(files)) {
    yield createHeader({ path: `./${folder}/`, type: "Directory", size: 0, mode: 0o755 });
  }
  for (const { name, absolutePath } of files) {
    const file = openSync(absolutePath, "r");
    try {
      const { size, mode, mtime } = fstatSync(file);
      yield createHeader({ path: `./${name}`, type: "File", size, mode: mode & 0o777, mtime });
      for (let left = size; left > 0;) {
        const piece = Buffer.allocUnsafe(Math.min(left, PIECE_BYTES));
        const length = readSync(file, piece);
        if (length === 0) throw new Error(`${absolutePath} has become shorter.`);
        left -= length;
        yield piece.subarray(0, length);
      }
      yield Buffer.alloc(-size & (BLOCK_BYTES - 1));
    } finally {
      closeSync(file);
    }
  }
  yield Buffer.alloc(2 * BLOCK_BYTES);
}

/** What doesn't fit into an entry's block, such as a long name, stands in blocks before it. */
function createHeader(entry: HeaderData): Buffer {
  const header = new Header({ mtime: new Date(), uid: 0, gid: 0, ...entry });
  const isTooLong = header.encode();
  const block = header.block!;
  return isTooLong ? Buffer.concat([new Pax(header).encode(), block]) : block;
}

/** Compressing every header and every small file by itself takes twice as long. */
function* joinPieces(pieces: Iterable<Uint8Array>): Generator<Uint8Array> {
  let joined: Uint8Array[] = [];
  let size = 0;
  for (const piece of pieces) {
    joined.push(piece);
    size += piece.length;
    if (size < PIECE_BYTES) continue;
    yield Buffer.concat(joined);
    joined = [];
    size = 0;
  }
  yield Buffer.concat(joined);
}

function listFolders(files: readonly ArchiveFile[]): Set<string> {
  const folders = new Set<string>();
  const add = (folder: string) => {
    if (folder === "." || folders.has(folder)) return;
    add(path.posix.dirname(folder));
    folders.add(folder);
  };
  for (const { name } of files) add(path.posix.dirname(name));
  return folders;
}
