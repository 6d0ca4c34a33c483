import { removeAbandonedFiles } from "./abandoned-files.ts";
import { adoptPackageIdIfPossible } from "./current-project.ts";
import { finishProjectIdChange } from "./id-change.ts";
import { finishProjectArrival } from "./new-projects.ts";
import { followProjectId, nameProject, readRegistry } from "./registry/index.ts";
import { undoInterruptedReplacement } from "./replacements.ts";

/**
 * Finishes or undoes what an earlier process was killed in the middle of, and takes up the ids that
 * packages have got meanwhile. To be called at the start, before anybody uses a project. What can't be
 * finished now stays on record for the next start.
 */
export async function finishInterruptedProjectChanges(): Promise<void> {
  const { projects, arrivals, idChanges, replacements } = await readRegistry();
  for (const { id, formerIds = [] } of projects.values()) {
    for (const formerId of formerIds) followProjectId(formerId, id);
  }
  // At a start every id on record means its own project, whatever it meant before.
  for (const projectId of projects.keys()) nameProject(projectId);
  const unfinished = [
    ...replacements.map((replacement) => () => undoInterruptedReplacement(replacement)),
    ...arrivals.map((arrival) => () => finishProjectArrival(arrival)),
    ...idChanges.map((change) => () => finishProjectIdChange(change)),
  ];
  for (const finish of unfinished) {
    await finish().catch((error: unknown) => {
      console.warn("[local-projects] an interrupted change of projects is not finished:", error);
    });
  }
  // The page reads what is stored of projects before it lists them.
  for (const project of (await readRegistry()).projects.values()) {
    await adoptPackageIdIfPossible(project);
  }
  // Nobody has to wait for it.
  removeAbandonedFiles().catch((error: unknown) => {
    console.warn("[local-projects] abandoned files could not be removed:", error);
  });
}
