import { randomUUID } from "node:crypto";
import { existsSync, rmSync, statSync } from "node:fs";
import { readdir, rm } from "node:fs/promises";
import path from "node:path";

const PREFIX = ".workflow-download-";

/** Far longer than any download takes to be written. */
const ABANDONED_AFTER_MS = 60 * 60 * 1000;

/**
 * Names a hidden folder beside a project for files on their way into it. It goes when the command is
 * interrupted; what a killed one has left goes with a later download.
 */
export async function chooseStagingFolder(parentDir: string): Promise<string> {
  await removeAbandonedFolders(parentDir);
  const staging = path.join(parentDir, PREFIX + randomUUID());
  for (const signal of ["SIGINT", "SIGTERM"]) {
    process.once(signal, () => {
      rmSync(staging, { recursive: true, force: true });
      process.exit(130);
    });
  }
  return staging;
}

async function removeAbandonedFolders(parentDir: string): Promise<void> {
  const names = await readdir(parentDir).catch(() => []); // It may not exist yet.
  for (const name of names.filter((candidate) => candidate.startsWith(PREFIX))) {
    const folder = path.join(parentDir, name);
    const isAbandoned = statSync(folder).mtimeMs < Date.now() - ABANDONED_AFTER_MS;
    // A project's previous files are there when they could not be put back.
    if (!isAbandoned || existsSync(path.join(folder, "previous"))) continue;
    await rm(folder, { recursive: true, force: true });
  }
}
