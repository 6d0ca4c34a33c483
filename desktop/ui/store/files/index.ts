/** The files of the open project or folder, and the environment of its runs. */
export {
  hasUnsavedChanges,
  isFileDirty,
  setSelectedFilePath,
  updateFileContent,
} from "./editing.ts";
export { loadEnvConfig, saveEnvConfig } from "./environment.ts";
export { applyLocalWorkspaceFolderFileChanged, loadFolderFiles } from "./folder-files.ts";
export { confirmOverwriting } from "./overwriting.ts";
export { createProjectFilesPatch, loadFiles } from "./project-files.ts";
export { saveDraft, saveOpenProject, savePackageFile, savePackageFileAgain } from "./saving.ts";
export {
  downloadWorkflowFilesWithCli,
  runOrvantaCli,
  type DownloadedVersion,
} from "./tool-commands.ts";
export { ensureSavedBeforeAction, ensureSavedBeforeRun, listFiles } from "./unsaved-files.ts";
export { updateProjectFiles } from "./updating.ts";
export { stopWatching, watchLocalProjectFiles } from "./watching.ts";
