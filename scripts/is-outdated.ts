import { readdirSync, rmSync, statSync, writeFileSync } from "node:fs";
import path from "node:path";
import { readChecksum, readUnchangedSources, SOURCES_FILE } from "../cli/bin/sources.js";

export const root = path.resolve(import.meta.dirname, "..");

/** What is installed. npm writes it anew each time, mostly as it was. */
export const PACKAGES = "node_modules/.package-lock.json";

/** Stands among sources without being one. */
const IGNORED = /^node_modules$|\.test(ing)?\.tsx?$/;

/** Whether one of the sources was changed, added or removed since the folder was built from them. */
export function isOutdated(folder: string, places: string[]): boolean {
  return readUnchangedSources(folder, root)?.length !== findSources(places).length;
}

/** To be called before the build: what is changed while it goes on has changed. */
export function noteSources(places: string[]): string {
  const sources = findSources(places).flatMap((name) => {
    const file = path.join(root, name);
    // An editor's own files come and go.
    const found = statSync(file, { throwIfNoEntry: false });
    return found ? [[name, found.size, found.mtimeMs, readChecksum(file)]] : [];
  });
  return JSON.stringify(sources);
}

/** For a folder whose files are about to change. */
export function forgetSources(folder: string): void {
  rmSync(path.join(folder, SOURCES_FILE), { force: true });
}

/** The last step of a build: without it there was none. */
export function writeSources(folder: string, sources: string): void {
  writeFileSync(path.join(folder, SOURCES_FILE), sources);
}

/** All files in these places, which may be files themselves. */
function findSources(places: string[]): string[] {
  return places.flatMap((place) => {
    const found = statSync(path.join(root, place), { throwIfNoEntry: false });
    if (!found) return [];
    return found.isDirectory() ? Array.from(listFiles(place)) : [place];
  });
}

/** `globSync` takes four times as long, and each start of the application waits for this. */
function* listFiles(folder: string): Generator<string> {
  for (const entry of readdirSync(path.join(root, folder), { withFileTypes: true })) {
    if (IGNORED.test(entry.name)) continue;
    const name = `${folder}/${entry.name}`;
    if (entry.isDirectory()) yield* listFiles(name);
    else if (entry.isFile()) yield name;
  }
}
