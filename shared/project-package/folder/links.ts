/** A project's paths never lead through symbolic links: what lies behind one may be anybody's. */
import type { Stats } from "node:fs";
import { lstat } from "node:fs/promises";
import path from "node:path";

/** For reads: every segment must exist. The root folder itself may be a link. */
export async function assertPathHasNoSymbolicLinks(
  root: string,
  relativePath: string,
  message = `Project file path ${relativePath} must not contain symbolic links.`,
): Promise<void> {
  for (const prefix of listPrefixes(root, relativePath)) {
    if ((await lstat(prefix)).isSymbolicLink()) throw new Error(message);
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

/** Whether a path leads into a folder, or to it. Both are absolute; links are not followed. */
export function isInsideFolder(folder: string, file: string): boolean {
  const relativePath = path.relative(folder, file);
  return (
    relativePath !== ".." &&
    !relativePath.startsWith(`..${path.sep}`) &&
    !path.isAbsolute(relativePath)
  );
}

function listPrefixes(root: string, relativePath: string): string[] {
  const segments = relativePath.split("/");
  return segments.map((_, index) => path.join(root, ...segments.slice(0, index + 1)));
}
