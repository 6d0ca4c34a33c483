/** A project's paths never lead through symbolic links: what lies behind one may be anybody's. */
import type { Stats } from "node:fs";
import { lstat } from "node:fs/promises";
import path from "node:path";

/** For reads: every segment must exist. The root folder itself may be a link. */
export async function assertPathHasNoSymbolicLinks(
  root: string,
  relativePath: string,
): Promise<void> {
  for (const prefix of listPrefixes(root, relativePath)) {
    if ((await lstat(prefix)).isSymbolicLink()) {
      throw new Error(`Project file path ${relativePath} must not contain symbolic links.`);
    }
  }
}

/** For writes: what does not exist yet is no link. */
export async function assertExistingPathHasNoSymbolicLinks(
  root: string,
  relativePath: string,
): Promise<void> {
  for (const prefix of listPrefixes(root, relativePath)) {
    const status = await lstatIfPresent(prefix);
    if (!status) return;
    if (status.isSymbolicLink()) {
      throw new Error(`Workspace file path ${relativePath} must not contain symbolic links.`);
    }
  }
}

/** The status of an entry itself, not of what a link leads to; nothing where there is no entry. */
export async function lstatIfPresent(file: string): Promise<Stats | undefined> {
  try {
    return await lstat(file);
  } catch (error) {
    // The second code tells that a file stands where the path needs a folder.
    if (["ENOENT", "ENOTDIR"].includes((error as NodeJS.ErrnoException).code!)) return undefined;
    throw error;
  }
}

function listPrefixes(root: string, relativePath: string): string[] {
  const segments = relativePath.split("/");
  return segments.map((_, index) => path.join(root, ...segments.slice(0, index + 1)));
}
