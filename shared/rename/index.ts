/**
 * Renames a file or folder, also into the place of another file. On Windows a virus scanner or a cloud
 * folder holds a file for a moment, and nobody can rename it: then these try again, for some seconds.
 */
import { lstatSync, renameSync } from "node:fs";
import { setTimeout as sleep } from "node:timers/promises";

const PAUSES_MS = [10, 20, 50, 100, 200, 400, 800, 1600];

/** Done when the call returns, unless it has to try again. */
export async function renamePath(from: string, to: string): Promise<void> {
  for (const pause of PAUSES_MS) {
    if (tryToRename(from, to)) return;
    await sleep(pause);
  }
  renameSync(from, to);
}

/** For whoever must be done before anything else happens in the process. */
export function renamePathSync(from: string, to: string): void {
  for (const pause of PAUSES_MS) {
    if (tryToRename(from, to)) return;
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pause);
  }
  renameSync(from, to);
}

/** Fails at once where waiting can't help. */
function tryToRename(from: string, to: string): boolean {
  try {
    renameSync(from, to);
    return true;
  } catch (error) {
    const { code = "" } = error as NodeJS.ErrnoException;
    const isHeldForNow =
      process.platform === "win32" &&
      ["EPERM", "EACCES", "EBUSY"].includes(code) &&
      // A folder that stands in the way is refused alike, and stays.
      !lstatSync(to, { throwIfNoEntry: false })?.isDirectory();
    if (isHeldForNow) return false;
    throw error;
  }
}
