/**
 * What earlier inspections found, so that sources which did not change are never parsed again. An
 * entry is replaced as a whole: of processes that write at once, or die while they write, the old
 * entry or a complete new one remains.
 */
import {
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from "node:fs";
import { homedir } from "node:os";
import path from "node:path";

// Every run comes past here, and an import would load all of the module before the first hash.
const { hash, randomUUID } = process.getBuiltinModule("node:crypto");

/** Each project has a few entries; drafts that are not saved yet are inspected in a new folder each. */
const MAX_ENTRIES = 500;

/** The user's own folder for what can be made again; `ORVANTA_CACHE_DIR` puts it elsewhere. */
function resolveCacheDir(): string {
  const { ORVANTA_CACHE_DIR, XDG_CACHE_HOME, LOCALAPPDATA } = process.env;
  if (ORVANTA_CACHE_DIR) return path.resolve(ORVANTA_CACHE_DIR, "inspection");
  const base =
    process.platform === "win32"
      ? LOCALAPPDATA || path.join(homedir(), "AppData", "Local")
      : process.platform === "darwin"
        ? path.join(homedir(), "Library", "Caches")
        : XDG_CACHE_HOME || path.join(homedir(), ".cache");
  return path.join(base, "orvanta", "inspection");
}

/**
 * A short text that stands for the given ones and for this version of the inspection. Names and paths
 * hold no NUL character; a text that may hold one has to come last.
 */
export function createFingerprint(...texts: string[]): string {
  return hash("sha256", [readInspectionVersion(), ...texts].join("\0"));
}

let inspectionVersion: string | undefined;

/** Releases differ in their version; the code of a checkout changes without one. */
function readInspectionVersion(): string {
  if (inspectionVersion) return inspectionVersion;
  const files = readdirSync(import.meta.dirname, { recursive: true, encoding: "utf8" });
  const states = files.map((file) => {
    const { size, mtimeMs } = statSync(path.join(import.meta.dirname, file));
    return [file, size, mtimeMs];
  });
  const release = readFileSync(path.join(import.meta.dirname, "../package.json"), "utf8");
  inspectionVersion = hash("sha256", JSON.stringify([release, states]));
  return inspectionVersion;
}

export function readCacheEntry(name: string): Buffer | undefined {
  try {
    return readFileSync(path.join(resolveCacheDir(), name));
  } catch {
    // Not there, or not readable: the result is made again.
    return undefined;
  }
}

export function writeCacheEntry(name: string, content: string | Uint8Array): void {
  try {
    const directory = resolveCacheDir();
    mkdirSync(directory, { recursive: true, mode: 0o700 });
    const temporaryFile = path.join(directory, `${name}.${randomUUID()}.tmp`);
    writeFileSync(temporaryFile, content, { mode: 0o600 });
    renameSync(temporaryFile, path.join(directory, name));
    removeOldEntries(directory);
  } catch {
    // Without an entry the next inspection parses the sources again.
  }
}

function removeOldEntries(directory: string): void {
  const names = readdirSync(directory);
  if (names.length <= MAX_ENTRIES) return;
  const byAge = names
    .map((name) => ({ name, time: statSync(path.join(directory, name)).mtimeMs }))
    .sort((a, b) => a.time - b.time);
  for (const { name } of byAge.slice(0, MAX_ENTRIES / 2)) {
    rmSync(path.join(directory, name), { force: true });
  }
}
