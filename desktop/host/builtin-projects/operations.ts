import type { BuiltinProjectState } from "./types.ts";

/**
 * The projects that come from the application's own feed. Operations on one take its id in the catalog.
 * What fails while a project is installed is said by its state.
 */
export interface BuiltinProjectOperations {
  listBuiltinProjects(): Promise<BuiltinProjectState[]>;
  /** Reads again what is offered. */
  refreshBuiltinProjects(): Promise<BuiltinProjectState[]>;
  /** Installs or updates a project, after those that it needs. Settles when that has ended. */
  installBuiltinProject(id: string): Promise<BuiltinProjectState>;
  pauseBuiltinProjectDownload(id: string): Promise<BuiltinProjectState>;
  resumeBuiltinProjectDownload(id: string): Promise<BuiltinProjectState>;
  /** Answers the state after the download has ended. */
  cancelBuiltinProjectDownload(id: string): Promise<BuiltinProjectState>;
  /** Fails while an installed project needs this one, or a run of it goes on. */
  removeBuiltinProject(id: string): Promise<{ id: string; removed: boolean }>;
}

export interface BuiltinProjectEvents {
  /** Each state of each project, one by one. */
  onBuiltinProjectStateChanged: BuiltinProjectState;
}
