/** What the host keeps of projects outside of this folder: their runs, conversations and schedules. */
export interface StoredProjects {
  /** Fails while the project runs: until its end, a run remembers things under the id of its start. */
  assertIdle(projectId: string): void;
  /**
   * Holds back whatever would be written of projects meanwhile. Under an id that a project has for a moment
   * only, it would be lost.
   */
  holdWrites<Result>(change: () => Promise<Result>): Promise<Result>;
  /** Belongs inside `holdWrites`. Moves all of it to another id, or nothing when it fails. */
  move(previousId: string, projectId: string): Promise<void>;
}

let configured: StoredProjects | undefined;

/** The host calls this at its start, before anybody uses a project. */
export function configureStoredProjects(storedProjects: StoredProjects): void {
  configured = storedProjects;
}

export function getStoredProjects(): StoredProjects {
  if (!configured) throw new Error("What is stored of projects is not configured yet.");
  return configured;
}
