/**
 * Finds a project under the id that its package has now.
 *
 * A package may get its id behind the back of this process: from the command-line tool, with files from
 * elsewhere, or by hand. Then the project goes on under that id with all that it has.
 */
import { changeProjectId } from "./id-change.ts";
import { assertFolderHolds } from "./identify-folder.ts";
import { inProjectTurn } from "./project-turn.ts";
import { findGainedPackageId } from "./registered-package.ts";
import { getCurrentProjectId, readRegistry, resolveLocalProject } from "./registry/index.ts";
import type { LocalProjectSummary } from "./types.ts";

/** For whoever looks or edits: a project that can't change its id now is found as it is on record. */
export async function findCurrentProject(projectId: string): Promise<LocalProjectSummary> {
  return adoptPackageIdIfPossible(resolveLocalProject(projectId, await readRegistry()));
}

export async function findCurrentProjectId(projectId: string): Promise<string> {
  const project = (await readRegistry()).projects.get(getCurrentProjectId(projectId));
  return project ? (await adoptPackageIdIfPossible(project)).id : projectId;
}

export function adoptPackageIdIfPossible(
  project: LocalProjectSummary,
): Promise<LocalProjectSummary> {
  return adoptPackageId(project).catch(() => project); // The next look tries it again.
}

/** For whoever runs the project, which would divide what it has between two ids. */
export async function takeCurrentProject(projectId: string): Promise<LocalProjectSummary> {
  return adoptPackageId(resolveLocalProject(projectId, await readRegistry()));
}

export async function adoptPackageId(project: LocalProjectSummary): Promise<LocalProjectSummary> {
  const packageId = await findGainedPackageId(project);
  if (packageId === undefined) return project;
  await assertFolderHolds(project);
  await changeProjectId(project.id, packageId, ({ serverBinding, ...record }) => ({
    ...record,
    // To the project on the server that had the former id, it belongs no more.
    ...(serverBinding?.projectId === packageId && { serverBinding }),
  }));
  return resolveLocalProject(packageId, await readRegistry());
}

/** Changes a project's files while nobody else does. The same holds for `change` as in `inProjectTurn`. */
export async function changeProject<Result>(
  projectId: string,
  change: (project: LocalProjectSummary) => Promise<Result>,
): Promise<Result> {
  const { id } = await findCurrentProject(projectId);
  return inProjectTurn(id, async (project) => {
    await assertFolderHolds(project, { mayBeCopy: true });
    return change(project);
  });
}
