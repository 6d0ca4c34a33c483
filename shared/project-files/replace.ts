import { randomUUID } from "node:crypto";
import { existsSync, readdirSync, renameSync } from "node:fs";
import { mkdir, rm } from "node:fs/promises";
import path from "node:path";
import {
  assertExistingPathHasNoSymbolicLinks,
  lstatIfPresent,
} from "@orvanta/shared/project-package/folder";
import { shouldExcludePackagePath } from "@orvanta/shared/project-paths";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import { moveAllOrNone, undoMoves, UndoError, type Move } from "./moves.ts";
import { writeWorkflowFilesToFolder } from "./write.ts";

/** Old files move into a hidden folder, and then new ones out of it. */
export interface Replacement {
  staging: string;
  /** Empty until the new files are written. */
  moves: Move[];
}

/**
 * Puts a new set of files, with normalised paths, in the place of a project's old one. What belongs
 * to no project stays: installed packages, the history, the user's environment.
 *
 * The new files are written beside the folder and then moved in, so that a failure at any point
 * leaves the old ones as they were. `note` is called before the first write and again before the first
 * move: with what it was told last, `undoReplacement` mends what a killed process has left.
 */
export async function replaceProjectFiles(
  folder: string,
  files: readonly WorkflowSourceFile[],
  {
    staging = path.join(path.dirname(folder), `.orvanta-${randomUUID()}.tmp`),
    note = async (_replacement: Replacement): Promise<void> => {},
  } = {},
): Promise<void> {
  await note({ staging, moves: [] });
  try {
    const next = nextFilesFolder(staging);
    await mkdir(next, { recursive: true });
    await writeWorkflowFilesToFolder(next, files);
    const moves = await planMoves(folder, next, path.join(staging, "previous"), files);
    await note({ staging, moves });
    moveAllOrNone(moves);
  } catch (error) {
    if (!(error instanceof UndoError)) await removeStaging(staging);
    throw error;
  }
  await removeStaging(staging);
}

/** Gives a project its old files back, if a killed process was about to replace them. */
export async function undoReplacement({ staging, moves }: Replacement): Promise<void> {
  if (existsSync(nextFilesFolder(staging))) undoMoves(moves);
  await removeStaging(staging);
}

/** While it is there, a replacement may be half done. */
function nextFilesFolder(staging: string): string {
  return path.join(staging, "next");
}

async function removeStaging(staging: string): Promise<void> {
  const next = nextFilesFolder(staging);
  try {
    // In one step: a process that is killed from here on leaves nothing to be undone.
    if (existsSync(next)) renameSync(next, path.join(staging, "done"));
    await rm(staging, { recursive: true, force: true, maxRetries: 3 });
  } catch {
    // Nothing in the project depends on it.
  }
}

/** Entries at the top of the folder move with all that they hold; in those that stay, single files do. */
async function planMoves(
  folder: string,
  next: string,
  previous: string,
  files: readonly WorkflowSourceFile[],
): Promise<Move[]> {
  const present = readdirSync(folder);
  const leaving = new Set(present.filter((name) => !shouldExcludePackagePath(name)));
  const staying = new Set(present).difference(leaving);
  const arriving = new Set<string>();

  for (const file of files) {
    const topName = file.path.split("/", 1)[0]!;
    if (!staying.has(topName)) {
      arriving.add(topName);
      continue;
    }
    await assertExistingPathHasNoSymbolicLinks(folder, file.path);
    const replaced = await lstatIfPresent(path.join(folder, file.path));
    if (replaced?.isDirectory()) throw new Error(`Project file path ${file.path} is a directory.`);
    if (replaced) leaving.add(file.path);
    arriving.add(file.path);
  }
  return [
    ...[...leaving].map((name) => ({
      from: path.join(folder, name),
      to: path.join(previous, name),
    })),
    ...[...arriving].map((name) => ({ from: path.join(next, name), to: path.join(folder, name) })),
  ];
}
