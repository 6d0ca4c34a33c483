/** Keeps the files of a project whole when the process is killed while new ones take their place. */
import { undoStagedMoves, type MoveJournal, type StagedMoves } from "@orvanta/shared/project-files";
import { updateRegistry } from "./registry/index.ts";

export const replacementsOnRecord: MoveJournal = {
  note: (replacement) => noteReplacements(replacement.staging, [replacement]),
  forget: (staging) => noteReplacements(staging, []),
};

/** Gives the project its old files back, which its record still describes. */
export async function undoInterruptedReplacement(replacement: StagedMoves): Promise<void> {
  if (await undoStagedMoves(replacement)) await noteReplacements(replacement.staging, []);
}

function noteReplacements(staging: string, replacements: StagedMoves[]): Promise<void> {
  return updateRegistry((registry) => {
    const others = registry.replacements.filter((other) => other.staging !== staging);
    registry.replacements = [...others, ...replacements];
  });
}
