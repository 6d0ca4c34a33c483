import {
  constants,
  copyFileSync,
  mkdirSync,
  readdirSync,
  readlinkSync,
  statSync,
  symlinkSync,
} from "node:fs";
import path from "node:path";
import { pauseWhenDue } from "@orvanta/shared/project-files";
import { shouldExcludePackagePath } from "@orvanta/shared/project-paths";

/**
 * Copies what belongs to a project into an existing folder. Links are copied as they are written, so
 * that those within the project lead into the copy.
 */
export async function copyProjectFiles(source: string, target: string): Promise<void> {
  for (const entry of readdirSync(source, { withFileTypes: true })) {
    if (shouldExcludePackagePath(entry.name)) continue;
    const from = path.join(source, entry.name);
    const to = path.join(target, entry.name);
    if (entry.isDirectory()) {
      mkdirSync(to);
      await copyProjectFiles(from, to);
    } else if (entry.isSymbolicLink()) {
      // On Windows only administrators make other links, and junctions lead only to folders.
      const isJunction = process.platform === "win32" && isFolder(from);
      symlinkSync(readlinkSync(from), to, isJunction ? "junction" : null);
    } else if (entry.isFile()) {
      copyFileSync(from, to, constants.COPYFILE_FICLONE); // Shares the content where the disk can.
    }
    await pauseWhenDue();
  }
}

function isFolder(place: string): boolean {
  return statSync(place, { throwIfNoEntry: false })?.isDirectory() ?? false;
}
