import { readFileSync, statSync } from "node:fs";

/** Lies in each folder that was built. */
export const SOURCES_FILE = "sources.json";

/**
 * What the folder was built from, unless one of the files has changed since, or is gone. Each start of the command
 * line asks for this.
 *
 * @param {string} folder
 * @param {string} root
 * @returns {[name: string, size: number, time: number, checksum: number][] | undefined}
 */
export function readUnchangedSources(folder, root) {
  try {
    const sources = JSON.parse(readFileSync(`${folder}/${SOURCES_FILE}`, "utf8"));
    for (const [name, size, time, checksum] of sources) {
      const file = `${root}/${name}`;
      const found = statSync(file);
      if (found.size !== size) return undefined;
      // Who installs packages or changes branches writes many a file anew as it was.
      if (found.mtimeMs !== time && readChecksum(file) !== checksum) return undefined;
    }
    return sources;
  } catch {
    return undefined;
  }
}

/**
 * Its module takes longer to load than all of the above, and is seldom needed there.
 *
 * @param {string} file
 */
export function readChecksum(file) {
  return process.getBuiltinModule("node:zlib").crc32(readFileSync(file));
}
