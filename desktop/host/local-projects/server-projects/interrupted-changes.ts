import { readRegistry } from "../registry/index.ts";
import { undoReplacement } from "../replacements.ts";
import { finishProjectIdChange, type MoveStoredProject } from "./id-change.ts";
import { finishProjectArrival } from "./new-projects.ts";

/**
 * Finishes or undoes what an earlier process was killed in the middle of. To be called at the start,
 * before anybody uses a project. What can't be finished now stays on record for the next start.
 */
export async function finishInterruptedProjectChanges(
  moveStoredProject: MoveStoredProject,
): Promise<void> {
  const { arrivals, idChanges, replacements } = await readRegistry();
  const unfinished = [
    ...replacements.map((replacement) => () => undoReplacement(replacement)),
    ...arrivals.map((arrival) => () => finishProjectArrival(arrival)),
    ...idChanges.map((change) => () => finishProjectIdChange(change, moveStoredProject)),
  ];
  for (const finish of unfinished) {
    await finish().catch((error: unknown) => {
      console.warn("[local-projects] an interrupted change of projects is not finished:", error);
    });
  }
}
