/**
 * What earlier inspections found, so that sources which did not change are never parsed again. An
 * entry is replaced as a whole: of processes that write at once, or die while they write, the old
 * entry or a complete new one remains.
 *
 * Every run reads an entry before its first event, and `node:crypto` would take longer to load than
 * all of the check. So entries hold the texts that they stand for, not a digest of them.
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
import { createChecksum } from "../base/checksum/index.ts";
import type { WorkflowInspectionOptions } from "./types.ts";

/** What an entry belongs to. */
type Owner = Pick<WorkflowInspectionOptions, "cwd" | "workflowDir">;

/** Each project has a few entries; drafts that are not saved yet are inspected in a new folder each. */
const MAX_ENTRIES = 500;

/**
 * Differs between releases, and between states of a checkout, whose code changes without one. A build
 * writes all of its files anew, so that one of them stands for the others.
 */
export function readInspectionVersion(): string {
  const { dirname: directory, filename } = import.meta;
  const files = filename.endsWith(".ts")
    ? ["", "project", "source"].flatMap((folder) =>
        readdirSync(path.join(directory, folder)).map((name) => path.join(directory, folder, name)),
      )
    : [filename];
  return JSON.stringify([
    readFileSync(path.join(directory, "../package.json"), "utf8"),
    ...files.map((file) => {
      const { size, mtimeMs } = statSync(file);
      return [file, size, mtimeMs];
    }),
  ]);
}

export function readCacheEntry(kind: string, owner: Owner): Buffer | undefined {
  try {
    return readFileSync(path.join(resolveCacheDir(), nameEntry(kind, owner)));
  } catch {
    // Not there, or not readable: the result is made again.
    return undefined;
  }
}

export function writeCacheEntry(kind: string, owner: Owner, content: string | Uint8Array): void {
  try {
    const directory = resolveCacheDir();
    mkdirSync(directory, { recursive: true, mode: 0o700 });
    const file = path.join(directory, nameEntry(kind, owner));
    const temporaryFile = `${file}.${process.pid}.tmp`;
    writeFileSync(temporaryFile, content, { mode: 0o600 });
    renameSync(temporaryFile, file);
    removeOldEntries(directory);
  } catch {
    // Without an entry the next inspection parses the sources again.
  }
}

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
 * The window and a terminal may each have a tool of their own, so that one of them would throw out what the other
 * has found. The name need not be unique: entries tell what they stand for.
 */
function nameEntry(kind: string, { cwd, workflowDir }: Owner): string {
  return `${createChecksum([import.meta.dirname, cwd, workflowDir].join("\0"))}.${kind}`;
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
