import { readRegistry, resolveLocalProject } from "./registry/index.ts";
import { inTurn } from "./turns.ts";
import type { LocalProjectSummary } from "./types.ts";

/**
 * Changes a project's files or its id while nobody else does. `change` gets the project as whoever had
 * the turn before has left it, and must not change the same project through here again.
 */
export async function inProjectTurn<Result>(
  projectId: string,
  change: (project: LocalProjectSummary) => Promise<Result>,
): Promise<Result> {
  const { folderPath } = resolveLocalProject(projectId, await readRegistry());
  return inTurn(folderPath, async () =>
    change(resolveLocalProject(projectId, await readRegistry())),
  );
}
