/** Keeps the files of a project whole when the process is killed while new ones take their place. */
import { existsSync } from "node:fs";
import path from "node:path";
import {
  replaceProjectFiles,
  undoReplacement,
  type Replacement,
} from "@orvanta/shared/project-files";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";
import { updateRegistry } from "./registry/index.ts";

/** The registry knows of the hidden folder from before its first file until after its last. */
export async function replaceFilesOnRecord(
  folder: string,
  files: readonly WorkflowSourceFile[],
): Promise<void> {
  let staging = "";
  try {
    await replaceProjectFiles(folder, files, {
      async note(replacement) {
        staging = replacement.staging;
        await noteReplacement(staging, [replacement]);
      },
    });
  } finally {
    await noteReplacement(staging, []).catch(() => {
      // The next start does it, and leaves the files alone: the hidden folder is gone by then.
    });
  }
}

/** Gives the project its old files back, which its record still describes. */
export async function undoInterruptedReplacement(replacement: Replacement): Promise<void> {
  const { staging } = replacement;
  if (!existsSync(path.dirname(staging))) return; // The disk may be back at another start.
  await undoReplacement(replacement);
  await noteReplacement(staging, []);
}

function noteReplacement(staging: string, replacements: Replacement[]): Promise<void> {
  return updateRegistry((registry) => {
    const others = registry.replacements.filter((other) => other.staging !== staging);
    registry.replacements = [...others, ...replacements];
  });
}
