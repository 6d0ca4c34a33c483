/** A file is first written under another name beside it. A process that is killed then leaves that one. */
import { randomUUID } from "node:crypto";
import { lstatSync, rmSync } from "node:fs";

const TEMPORARY_FILE_PATTERN = /\.[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}\.tmp$/;

/** Far longer than any file takes to be written. */
const ABANDONED_AFTER_MS = 60 * 60 * 1000;

export function createTemporaryPath(file: string): string {
  return `${file}.${randomUUID()}.tmp`;
}

/** Whether a file exists only while another is being written. */
export function isTemporaryFile(file: string): boolean {
  return TEMPORARY_FILE_PATTERN.test(file);
}

/** Whether the process that has made something temporary still needs it. */
export function isProcessRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === "EPERM";
  }
}

/** To be called by whoever comes across a temporary file: nobody looks for them in projects. */
export function removeIfAbandoned(file: string): void {
  const modifiedAt = lstatSync(file, { throwIfNoEntry: false })?.mtimeMs ?? Date.now();
  if (modifiedAt < Date.now() - ABANDONED_AFTER_MS) rmSync(file, { force: true });
}
