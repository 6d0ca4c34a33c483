/**
 * How a local store touches the disk.
 *
 * It does so synchronously: small files take a fraction of the time that they take through the
 * thread pool, so locks are held that much shorter, and no other flow of this process can see an
 * operation half done. Whoever repeats such operations gives the event loop its turn in between.
 */
import { lstatSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import type { Stats } from "node:fs";
import path from "node:path";
import { setImmediate } from "node:timers/promises";

import { renamePathSync } from "@orvanta/shared/rename";

import { createKVStorageError } from "../identity.ts";

interface LocalKVJsonFile {
  content: unknown;
  modifiedAtMs: number;
}

const ITEMS_PER_TURN = 50;

let lastSequence = 0;

/** Tells apart what one process names within one millisecond. */
export function nextLocalKVSequence(): string {
  lastSequence += 1;
  return lastSequence.toString(36);
}

export function createLocalKVTemporaryPath(filePath: string): string {
  return `${filePath}.${process.pid}.${Date.now().toString(36)}.${nextLocalKVSequence()}.tmp`;
}

/** Users may share the place where runs keep their values, such as the temporary directory. */
export function createLocalKVParentFolder(filePath: string): void {
  mkdirSync(path.dirname(filePath), { recursive: true, mode: 0o700 });
}

/** Readers see the old file or the whole new one; with `flush` that holds after a power cut, too. */
export function writeLocalKVFileAtomically(
  filePath: string,
  content: string,
  { flush = false } = {},
): void {
  createLocalKVParentFolder(filePath);
  const temporaryPath = createLocalKVTemporaryPath(filePath);
  try {
    writeFileSync(temporaryPath, content, { flag: "wx", mode: 0o600, flush });
    renamePathSync(temporaryPath, filePath);
  } catch (error) {
    rmSync(temporaryPath, { force: true });
    throw error;
  }
}

/** Nothing for a missing path, and nothing for what is no regular file, a link included. */
export function readRegularFileStatus(filePath: string): Stats | undefined {
  try {
    const status = lstatSync(filePath);
    return status.isFile() ? status : undefined;
  } catch (error) {
    if (isMissingPathError(error)) return undefined;
    throw error;
  }
}

/** Nothing without a file. A file that can't be read as JSON is an error, unless `strict` is off. */
export function readLocalKVJsonFile(
  filePath: string,
  { strict = false } = {},
): LocalKVJsonFile | undefined {
  const status = readRegularFileStatus(filePath);
  if (!status) return undefined;
  try {
    const content: unknown = JSON.parse(readFileSync(filePath, "utf8"));
    return { content, modifiedAtMs: status.mtimeMs };
  } catch (error) {
    if (!strict || isMissingPathError(error)) return undefined;
    throw createKVStorageError(
      "Local workflow KV entry is unreadable and cannot be overwritten safely.",
      { path: filePath },
    );
  }
}

export function isMissingPathError(error: unknown): boolean {
  return hasErrorCode(error, "ENOENT", "ENOTDIR");
}

/** Whether there is no room left to write, on the disk or in this user's part of it. */
export function isFullDiskError(error: unknown): boolean {
  return hasErrorCode(error, "ENOSPC", "EDQUOT");
}

export function hasErrorCode(error: unknown, ...codes: string[]): boolean {
  return error instanceof Error && "code" in error && codes.includes(error.code as string);
}

/** Lets timers, signals and other flows run between the items of a long row. */
export async function forEachInTurns<T>(
  items: Iterable<T>,
  action: (item: T) => void,
): Promise<void> {
  let count = 0;
  for (const item of items) {
    action(item);
    count += 1;
    if (count % ITEMS_PER_TURN === 0) await setImmediate();
  }
}
