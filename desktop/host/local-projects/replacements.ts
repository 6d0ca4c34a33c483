/** Keeps the files of a project whole when the process is killed while new ones take their place. */
import { existsSync } from "node:fs";
import { rm } from "node:fs/promises";
import path from "node:path";
import { moveAllOrNone, undoMoves, type Replacement } from "@orvanta/shared/project-files";
import { updateRegistry } from "./registry/index.ts";

/** The registry knows of the moves while they are made. */
export async function makeMovesOnRecord(replacement: Replacement): Promise<void> {
  await updateRegistry(({ replacements }) => void replacements.push(replacement));
  try {
    moveAllOrNone(replacement.moves);
  } finally {
    await forget(replacement).catch(() => {
      // The next start does it, and leaves the files alone: the hidden folder is gone by then.
    });
  }
}

/** Gives the project its old files back, which its record still describes. */
export async function undoReplacement(replacement: Replacement): Promise<void> {
  const { staging, moves } = replacement;
  if (!existsSync(path.dirname(staging))) return; // The disk may be back at another start.
  if (existsSync(staging)) undoMoves(moves);
  await forget(replacement);
  await rm(staging, { recursive: true, force: true });
}

function forget({ staging }: Replacement): Promise<void> {
  return updateRegistry((registry) => {
    registry.replacements = registry.replacements.filter((other) => other.staging !== staging);
  });
}
