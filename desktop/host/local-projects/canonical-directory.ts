import { statSync } from "node:fs";
import { realpath, stat } from "node:fs/promises";
import path from "node:path";

/** The real directory behind a path that the user chose. */
export async function resolveCanonicalWorkspaceDirectory(directory: string): Promise<string> {
  const real = await realpath(path.resolve(directory));
  if (!(await stat(real)).isDirectory()) {
    throw new Error("Local workspace path must be a directory.");
  }
  const root = path.parse(real).root;
  if (createWorkspacePathComparisonKey(real) === createWorkspacePathComparisonKey(root)) {
    throw new Error("A filesystem root cannot be opened as a local workspace folder.");
  }
  return real;
}

/** Paths with the same key name the same folder. */
export function createWorkspacePathComparisonKey(directory: string): string {
  const key = path.resolve(directory).normalize("NFC");
  return process.platform === "win32" ? key.toLocaleLowerCase("en-US") : key;
}

/**
 * Stays with a folder that is renamed. Nothing for one that is gone, or can't be looked at, nor where the disk keeps
 * no time of creation: the next folder may get the number of a deleted one.
 */
export function readFolderKey(folder: string): string | undefined {
  try {
    const { ino, birthtimeMs } = statSync(folder, { bigint: true });
    return birthtimeMs > 0n ? `${ino}-${birthtimeMs}` : undefined;
  } catch {
    return undefined;
  }
}

/** The entry whose folder is the given one, also where it is registered through a link. */
export async function findByFolder<Entry extends { folderPath: string }>(
  entries: Iterable<Entry>,
  directory: string,
): Promise<Entry | undefined> {
  const key = createWorkspacePathComparisonKey(directory);
  const all = [...entries];
  const named = all.find(({ folderPath }) => createWorkspacePathComparisonKey(folderPath) === key);
  if (named) return named;
  for (const entry of all) {
    const real = await realpath(entry.folderPath).catch(() => entry.folderPath); // It may be gone.
    if (createWorkspacePathComparisonKey(real) === key) return entry;
  }
  return undefined;
}
