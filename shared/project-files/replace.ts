import { randomUUID } from "node:crypto";
import { readdirSync } from "node:fs";
import { mkdir, rm } from "node:fs/promises";
import path from "node:path";
import {
  assertExistingPathHasNoSymbolicLinks,
  lstatIfPresent,
} from "@orvanta/shared/project-package/folder";
import { shouldExcludePackagePath } from "@orvanta/shared/project-paths";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import { moveAllOrNone, UndoError, type Move } from "./moves.ts";
import { writeWorkflowFilesToFolder } from "./write.ts";

/** Old files move into a hidden folder, and then new ones out of it. */
export interface Replacement {
  staging: string;
  moves: Move[];
}

/**
 * Puts a new set of files, with normalised paths, in the place of a project's old one. What belongs
 * to no project stays: installed packages, the history, the user's environment.
 *
 * The new files are written beside the folder and then moved in, so that a failure at any point
 * leaves the old ones as they were. Whoever makes the moves can also see to it that a process that is
 * killed between them does no harm.
 */
export async function replaceProjectFiles(
  folder: string,
  files: readonly WorkflowSourceFile[],
  makeMoves = async ({ moves }: Replacement): Promise<void> => moveAllOrNone(moves),
): Promise<void> {
  const staging = path.join(path.dirname(folder), `.orvanta-${randomUUID()}.tmp`);
  const next = path.join(staging, "next");
  const previous = path.join(staging, "previous");
  try {
    await mkdir(next, { recursive: true });
    await writeWorkflowFilesToFolder(next, files);
    const { leaving, arriving } = await planMoves(folder, files);
    const moves = [
      ...leaving.map((name) => ({ from: path.join(folder, name), to: path.join(previous, name) })),
      ...arriving.map((name) => ({ from: path.join(next, name), to: path.join(folder, name) })),
    ];
    await makeMoves({ staging, moves });
  } catch (error) {
    if (!(error instanceof UndoError)) await remove(staging);
    throw error;
  }
  await remove(staging);
}

async function remove(staging: string): Promise<void> {
  await rm(staging, { recursive: true, force: true }).catch(() => {}); // Nothing in the project depends on it.
}

/** Entries at the top of the folder move with all that they hold; in those that stay, single files do. */
async function planMoves(folder: string, files: readonly WorkflowSourceFile[]) {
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
  return { leaving: [...leaving], arriving: [...arriving] };
}
