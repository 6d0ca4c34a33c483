import { createReadStream } from "node:fs";
import { pipeline } from "node:stream/promises";
import { createGunzip } from "node:zlib";
import type { Parser } from "tar";

const PIECE_BYTES = 256 * 1024;
const TAR_BLOCK_BYTES = 512;

/**
 * Gives a tar reader what an archive holds. It comes piece by piece, since a few bytes of gzip can stand for a
 * thousand times as many; `onPiece` hears of all of them, also of those behind the end of the tar.
 */
export async function readBuiltinProjectArchive(
  archivePath: string,
  reader: Parser,
  onPiece?: (size: number) => void,
): Promise<void> {
  let isAtEnd = false;
  reader.on("eof", () => (isAtEnd = true));
  // It would unpack once more what begins like a gzip file, all at once. An empty block begins like none.
  reader.write(Buffer.alloc(TAR_BLOCK_BYTES));
  const gunzip = createGunzip({ chunkSize: PIECE_BYTES });
  await pipeline(createReadStream(archivePath), gunzip, async (pieces: AsyncIterable<Buffer>) => {
    for await (const piece of pieces) {
      onPiece?.(piece.length);
      // It would collect what follows the end.
      if (!isAtEnd) reader.write(piece);
    }
  });
  reader.end();
}
