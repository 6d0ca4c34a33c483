import { randomUUID } from "node:crypto";
import { closeSync, createWriteStream, fstatSync, openSync, readSync, statSync } from "node:fs";
import { rename, rm } from "node:fs/promises";
import path from "node:path";
import { pipeline } from "node:stream/promises";
import { createGzip } from "node:zlib";
import { createTarPacker, type TarPackController } from "modern-tar";

export interface ArchiveFile {
  /** Where the file stands in the archive, with "/" between the segments. */
  name: string;
  absolutePath: string;
}

const PIECE_BYTES = 256 * 1024;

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
  const { readable, controller } = createTarPacker();
  addFiles(controller, files).catch((error) => controller.error(error)); // Fails the pipeline.
  try {
    const target = createWriteStream(temporary, { flags: "wx" });
    await pipeline(readable, joinPieces, createGzip({ chunkSize: PIECE_BYTES }), target);
    await rename(temporary, archivePath);
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {}); // The first failure is the one to tell.
    throw error;
  }
}

async function addFiles(controller: TarPackController, files: readonly ArchiveFile[]) {
  for (const folder of listFolders(files)) {
    await controller.add({ name: `./${folder}/`, type: "directory", size: 0 }).close();
  }
  for (const { name, absolutePath } of files) {
    const file = openSync(absolutePath, "r");
    try {
      const { size, mode, mtime } = fstatSync(file);
      const header = { name: `./${name}`, size, mode: mode & 0o777, mtime };
      const writer = controller.add(header).getWriter();
      for (const piece of readPieces(file, size)) await writer.write(piece);
      await writer.close(); // Fails when the file has become shorter.
    } finally {
      closeSync(file);
    }
  }
  controller.finalize();
}

/** Synchronous, which takes a tenth of the time for the small files that projects consist of. */
function* readPieces(file: number, size: number): Generator<Uint8Array> {
  for (let left = size; left > 0;) {
    const piece = Buffer.allocUnsafe(Math.min(left, PIECE_BYTES));
    const length = readSync(file, piece);
    if (length === 0) return;
    left -= length;
    yield piece.subarray(0, length);
  }
}

/** Compressing every header and every small file by itself takes twice as long. */
async function* joinPieces(pieces: AsyncIterable<Uint8Array>): AsyncGenerator<Uint8Array> {
  let joined: Uint8Array[] = [];
  let size = 0;
  for await (const piece of pieces) {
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
