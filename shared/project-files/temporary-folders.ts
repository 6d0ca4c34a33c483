/** Folders of the desktop's host among the system's temporary files. */
import { readdirSync } from "node:fs";
import { mkdtemp, rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import path from "node:path";
import { isProcessRunning } from "./temporary-files.ts";

/** Ends the name of each folder, which thereby tells whose it is. */
const OWNER_PATTERN = /-host-(\d+)-[^-]{6}$/;

/** Whoever asks for it removes it. What a killed host has left is removed at the next start. */
export function createTemporaryFolder(prefix: string): Promise<string> {
  return mkdtemp(path.join(tmpdir(), `${prefix}host-${process.pid}-`));
}

/** Removes the folders of hosts that no longer live. */
export async function removeAbandonedFolders(): Promise<void> {
  for (const entry of readdirSync(tmpdir(), { withFileTypes: true })) {
    const owner = OWNER_PATTERN.exec(entry.name)?.[1];
    if (owner === undefined || !entry.isDirectory() || isProcessRunning(Number(owner))) continue;
    // Another user's can't be removed, and need not be.
    const folder = path.join(tmpdir(), entry.name);
    await rm(folder, { recursive: true, force: true, maxRetries: 3 }).catch(() => {});
  }
}
