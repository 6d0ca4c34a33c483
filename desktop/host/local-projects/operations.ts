import type {
  LocalProjectFilesResult,
  LocalProjectInfoUpdate,
  LocalProjectSummary,
  LocalWorkspaceOpenResult,
} from "./types.ts";

/** The projects and folders that are registered on this machine. */
export interface LocalProjectOperations {
  /** Those whose folders hold a valid project, the one that changed last first. */
  listLocalProjects(): Promise<LocalProjectSummary[]>;
  /** Lets the user choose a folder. Null when they close the picker. */
  importLocalProjectFolder(): Promise<LocalProjectFilesResult | null>;
  /** The same for any folder; one that holds no project is registered beside them. */
  openLocalWorkspaceDirectory(): Promise<LocalWorkspaceOpenResult | null>;
  readLocalProjectFiles(projectId: string): Promise<LocalProjectFilesResult>;
  /** Shows the project's folder in the file manager. */
  openLocalProjectFolder(projectId: string): Promise<void>;
  /** Forgets the project. Its folder, its runs and its conversations stay. */
  removeLocalProjectRegistration(projectId: string): Promise<{ projectId: string }>;
  updateLocalProjectInfo(
    projectId: string,
    update: LocalProjectInfoUpdate,
  ): Promise<LocalProjectSummary>;
}
