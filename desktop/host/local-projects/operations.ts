import type { NewLocalProject, NewLocalProjectFromFiles } from "./create-project.ts";
import type {
  EditedTextFile,
  LocalProjectFilesChangedEvent,
  LocalProjectFilesResult,
  LocalProjectInfoUpdate,
  LocalProjectReadmeAsset,
  LocalProjectRemoval,
  LocalProjectReplacement,
  LocalProjectSummary,
  LocalProjectUploadSummary,
  LocalWorkspaceFolderFileChangedEvent,
  LocalWorkspaceFolderFileResult,
  LocalWorkspaceFolderFilesResult,
  LocalWorkspaceFolderSummary,
  LocalWorkspaceOpenResult,
  PageFiles,
  ProjectCopyPurpose,
  ProjectEnvConfig,
  ProjectEnvPayload,
} from "./types.ts";
import type { WorkflowSourceFile } from "@orvanta/shared/source-files";

/** The projects and folders that are registered on this machine. */
export interface LocalProjectOperations
  extends ProjectFileOperations, WorkspaceFolderOperations, FileWatcherOperations {
  /** Those whose folders hold a valid project, the one that changed last first. */
  listLocalProjects(): Promise<LocalProjectSummary[]>;
  /** The id under which a project goes on, where its package has got one; else the given one. */
  findCurrentProjectId(projectId: string): Promise<string>;
  /** Lets the user choose a folder. Null when they close the picker. */
  importLocalProjectFolder(): Promise<LocalProjectFilesResult | null>;
  /** The same for any folder; one that holds no project is registered beside them. */
  openLocalWorkspaceDirectory(): Promise<LocalWorkspaceOpenResult | null>;
  /** Opens the copy of a project that `openLocalWorkspaceDirectory` has found. */
  openLocalProjectCopy(
    folderPath: string,
    purpose: ProjectCopyPurpose,
  ): Promise<LocalProjectFilesResult>;
  /** Lets the user choose where a new project will lie. Null when they close the picker. */
  selectLocalProjectParentDir(): Promise<string | null>;
  createLocalProjectFromFiles(project: NewLocalProjectFromFiles): Promise<LocalProjectFilesResult>;
  cloneLocalProject(projectId: string, copy: NewLocalProject): Promise<LocalProjectFilesResult>;
  /** Shows the project's folder in the file manager. */
  openLocalProjectFolder(projectId: string): Promise<void>;
  /** What the user loses with the project. */
  inspectLocalProjectRemoval(projectId: string): Promise<LocalProjectRemoval>;
  /**
   * Forgets the project, and cancels its runs. Its folder, its runs and its conversations stay, and are found
   * again when the folder is opened.
   */
  removeLocalProjectRegistration(projectId: string): Promise<{ projectId: string }>;
  updateLocalProjectInfo(
    projectId: string,
    update: LocalProjectInfoUpdate,
  ): Promise<LocalProjectSummary>;
  /** What an upload of the project would send. */
  inspectLocalProjectUpload(projectId: string): Promise<LocalProjectUploadSummary>;
}

interface ProjectFileOperations {
  readLocalProjectFiles(projectId: string): Promise<LocalProjectFilesResult>;
  /**
   * Takes `package.json` and the entry, too, and writes all that it is given, or just the changed ones; then
   * the unchanged others can be left out.
   */
  saveLocalProjectFiles(
    projectId: string,
    files: EditedTextFile[],
    changedPaths?: string[],
    pageFiles?: PageFiles,
  ): Promise<LocalProjectFilesResult>;
  /** Puts the given files in the place of all that the project consists of. */
  replaceLocalProjectFiles(
    projectId: string,
    files: WorkflowSourceFile[],
  ): Promise<LocalProjectReplacement>;
  /** An image that the README shows. */
  readLocalProjectReadmeAsset(
    projectId: string,
    assetPath: string,
  ): Promise<LocalProjectReadmeAsset>;
  readLocalProjectEnvConfig(projectId: string): Promise<ProjectEnvConfig>;
  saveLocalProjectEnvConfig(
    projectId: string,
    payload: ProjectEnvPayload,
  ): Promise<ProjectEnvConfig>;
}

/** A folder may be large: its files are listed, and read one by one. */
interface WorkspaceFolderOperations {
  listLocalWorkspaceFolders(): Promise<LocalWorkspaceFolderSummary[]>;
  readLocalWorkspaceFolderFiles(folderId: string): Promise<LocalWorkspaceFolderFilesResult>;
  readLocalWorkspaceFolderFile(
    folderId: string,
    filePath: string,
  ): Promise<LocalWorkspaceFolderFileResult>;
  /** Answers the written files alone. */
  saveLocalWorkspaceFolderFiles(
    folderId: string,
    files: EditedTextFile[],
  ): Promise<LocalWorkspaceFolderFilesResult>;
  /** Shows the folder in the file manager. */
  openLocalWorkspaceFolder(folderId: string): Promise<void>;
  /** Forgets the folder, which stays on the disk. */
  removeLocalWorkspaceFolderRegistration(folderId: string): Promise<{ folderId: string }>;
}

/** Each watch answers what there is now; that it changes afterwards comes as an event. */
interface FileWatcherOperations {
  /** Whoever names what they have of the files gets the texts of the others alone. */
  watchLocalProjectFiles(
    projectId: string,
    pageFiles?: PageFiles,
  ): Promise<LocalProjectFilesResult>;
  unwatchLocalProjectFiles(projectId: string): Promise<void>;
  /** One file is watched at a time: the one before is left. */
  watchLocalWorkspaceFolderFile(
    folderId: string,
    filePath: string,
  ): Promise<LocalWorkspaceFolderFileResult>;
  unwatchLocalWorkspaceFolderFile(folderId: string, filePath: string): Promise<void>;
}

export interface LocalProjectEvents {
  onLocalProjectFilesChanged: LocalProjectFilesChangedEvent;
  onLocalWorkspaceFolderFileChanged: LocalWorkspaceFolderFileChangedEvent;
}
