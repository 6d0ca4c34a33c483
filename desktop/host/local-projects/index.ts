/**
 * The projects and folders that are registered on this machine, and every operation on their files.
 * `configureLocalProjects` comes first.
 */
export { updateDeveloperAssistantLinks } from "./assistant-links.ts";
export {
  createWorkspacePathComparisonKey,
  resolveCanonicalWorkspaceDirectory,
} from "./canonical-directory.ts";
export {
  cloneLocalProject,
  createLocalProjectFromFiles,
  normalizeLocalProjectDirectoryName,
  resolveLocalProjectCreationParent,
} from "./create-project.ts";
export { findCurrentProject, findCurrentProjectId } from "./current-project.ts";
export { assertLocalProjectDependenciesAvailable } from "./dependencies.ts";
export { readWorkflowSourceFilesForTransfer } from "./files/snapshot.ts";
export { writeJsonFileAtomically, writeWorkflowFilesToFolder } from "@orvanta/shared/project-files";
export { createLocalProjectHandlers } from "./handlers.ts";
export { assertFolderHolds } from "./identify-folder.ts";
export { finishInterruptedProjectChanges } from "./interrupted-changes.ts";
export {
  classifyLocalKanbanDataSources,
  readKanbanBoard,
  type KanbanDataSourceAvailability,
} from "./kanban-data-sources.ts";
export { readLocalProjectEnvConfig, saveLocalProjectEnvConfig } from "./project-env.ts";
export { restorePackageId, updateLocalProjectInfo } from "./project-info.ts";
export {
  listLocalProjects,
  listRegisteredLocalProjects,
  readFormerProjectNames,
} from "./project-list.ts";
export {
  inspectLocalProjectUpload,
  readLocalProjectFiles,
  readLocalProjectSummary,
} from "./read-project.ts";
export { readLocalProjectReadmeAsset } from "./readme-asset.ts";
export {
  importLocalProjectFolder,
  registerBuiltinProjectFolder,
  registerLocalProjectFolder,
  type BuiltinProjectOptions,
} from "./register-project.ts";
export {
  assertLocalProjectCapability,
  configureBuiltinProjectRegistrationTypes,
  configureLocalProjectRegistryNamespace,
  createDevelopmentRegistryNamespace,
  getCurrentProjectId,
  isSameProject,
  locateProjectData,
  resolveLocalProjectDataPaths,
  takeOverDevelopmentRegistry,
} from "./registry/index.ts";
export {
  removeBuiltinProjectRegistration,
  removeLocalProjectRegistration,
} from "./remove-project.ts";
export { replaceLocalProjectFiles, saveLocalProjectFiles } from "./save-project.ts";
export {
  completeLocalProjectServerBinding,
  createProjectGroupLocalizedError,
  materializeServerProject,
  materializeServerProjectGroup,
  rebindLocalProjectId,
  rewriteKanbanProjectGroupDependencies,
  SERVER_PROJECT_HANDLERS,
  stageLocalProjectServerBinding,
} from "./server-projects/index.ts";
export { findStoredFiles } from "./stored-files.ts";
export { configureLocalProjects, type MoveStoredProject, type StoredProjects } from "./state.ts";
export type * from "./types.ts";
export { createLocalWorkspaceFolderFileWatcher } from "./watchers/folder-file-watcher.ts";
export { FolderWatcher, type LocalFileWatcher } from "./watchers/folder-watcher.ts";
export { HostFileWatchers } from "./watchers/host-file-watchers.ts";
export { createLocalProjectWatcher } from "./watchers/project-watcher.ts";
export {
  listLocalWorkspaceFolders,
  listRegisteredLocalWorkspaceFolders,
  readLocalWorkspaceFolder,
  readLocalWorkspaceFolderFile,
  readLocalWorkspaceFolderFiles,
  registerLocalWorkspaceFolder,
  removeLocalWorkspaceFolderRegistration,
  saveLocalWorkspaceFolderFiles,
  touchLocalWorkspaceFolder,
} from "./workspace-folders.ts";
export {
  isSameWorkspaceTarget,
  openLocalWorkspaceDirectory,
  resolveLocalWorkspaceTarget,
} from "./workspace-targets.ts";
