import { Header, Pack, ReadEntry } from "tar";

/** A gzip-compressed tar file of the given contents, by their paths in it, whatever the paths may be. */
export async function packArchive(
  files: Iterable<[path: string, content: string | Uint8Array]>,
): Promise<Buffer> {
  const pack = new Pack({ gzip: { level: 1 }, preservePaths: true });
  for (const [path, content] of files) {
    const body = Buffer.from(content as Uint8Array);
    const header = new Header({
      path,
      type: "File",
      size: body.length,
      mode: 0o644,
      mtime: new Date(0),
    });
    header.encode();
    const entry = new ReadEntry(header);
    pack.add(entry);
    entry.end(body);
  }
  return pack.end().concat();
}
