/** The ids that projects had before, while this process runs, each with the one that came after it. */
const nextIds = new Map<string, string>();

/** What began under an id goes on under the next one: a run, a watcher, a page that was not told yet. */
export function followProjectId(previousId: string, projectId: string): void {
  nameProject(projectId);
  nextIds.set(previousId, projectId);
}

/** From now on the id means the project that was registered under it, whoever had it before. */
export function nameProject(projectId: string): void {
  nextIds.delete(projectId);
}

/** The id that a project has now; the given one where it never changed. */
export function getCurrentProjectId(projectId: string): string {
  const nextId = nextIds.get(projectId);
  return nextId === undefined ? projectId : getCurrentProjectId(nextId);
}
