import { existsSync, readdirSync } from "node:fs";
import path from "node:path";
import {
  assertExistingPathHasNoSymbolicLinks,
  lstatIfPresent,
} from "@orvanta/shared/project-package/folder";
import { shouldExcludePackagePath } from "@orvanta/shared/project-paths";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import type { Move } from "./moves.ts";
import { moveStagedFiles, type MoveJournal } from "./staged-moves.ts";
import { writeWorkflowFilesToFolder } from "./write.ts";

/**
 * Puts a new set of files, with normalised paths, in the place of a project's old one. What belongs
 * to no project stays: installed packages, the history, the user's environment. A failure at any point
 * leaves the old files as they were. Answers the new environment files that gave way to the user's own.
 */
export async function replaceProjectFiles(
  folder: string,
  files: readonly WorkflowSourceFile[],
  journal: MoveJournal,
): Promise<string[]> {
  const ownFiles = files
    .map((file) => file.path)
    .filter((name) => /^\.env(?:\.|$)/.test(name) && shouldExcludePackagePath(name))
    .filter((name) => existsSync(path.join(folder, name)));
  const arriving = files.filter((file) => !ownFiles.includes(file.path));
  await moveStagedFiles(path.dirname(folder), journal, async (next, previous) => {
    await writeWorkflowFilesToFolder(next, arriving);
    return planMoves(folder, next, previous, arriving);
  });
  return ownFiles;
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
