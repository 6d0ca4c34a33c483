import { lstatSync } from "node:fs";
import os from "node:os";
import path from "node:path";

/**
 * Where runs keep their values when nobody names another place. Users may share the temporary
 * directory: whoever owns the folder there could change what it holds.
 */
export function resolveDefaultLocalKVRoot(): string {
  const folder = path.join(os.tmpdir(), "orvanta-kv");
  const owner = lstatSync(folder, { throwIfNoEntry: false })?.uid;
  const isOurs = owner === undefined || !process.getuid || owner === process.getuid();
  return isOurs ? folder : path.join(os.homedir(), ".cache", "orvanta", "kv");
}
