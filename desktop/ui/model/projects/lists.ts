/** The lists of what is registered on this machine. Whatever was touched last stands last. */
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";

export function replaceLocalProject(
  projects: readonly LocalProjectSummary[],
  project: LocalProjectSummary,
): LocalProjectSummary[] {
  return [...removeLocalProject(projects, project.id), project];
}

/** For a project that has taken another id. */
export function replaceReboundLocalProject(
  projects: readonly LocalProjectSummary[],
  previousProjectId: string,
  project: LocalProjectSummary,
): LocalProjectSummary[] {
  return replaceLocalProject(removeLocalProject(projects, previousProjectId), project);
}

export function removeLocalProject(
  projects: readonly LocalProjectSummary[],
  projectId: string,
): LocalProjectSummary[] {
  return projects.filter(({ id }) => id !== projectId);
}
