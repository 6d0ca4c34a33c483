import { state } from "../state.ts";

/** What began under an id goes on under the next one: a run, a watcher, a page that was not told yet. */
export function followProjectId(previousId: string, projectId: string): void {
  nameProject(projectId);
  state.nextIds.set(previousId, projectId);
}

/** From now on the id means the project that was registered under it, whoever had it before. */
export function nameProject(projectId: string): void {
  state.nextIds.delete(projectId);
}

/** The id that a project has now; the given one where it never changed. */
export function getCurrentProjectId(projectId: string): string {
  const nextId = state.nextIds.get(projectId);
  return nextId === undefined ? projectId : getCurrentProjectId(nextId);
}

/** Whether two ids, of which each may be an earlier one, mean the same project. */
export function isSameProject(projectId: string, otherId: string): boolean {
  return getCurrentProjectId(projectId) === getCurrentProjectId(otherId);
}
