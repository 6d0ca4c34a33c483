/** The files of the open project or folder, its versions on the server, and the environment of its runs. */
export {
  hasUnsavedChanges,
  isFileDirty,
  setSelectedFilePath,
  updateFileContent,
} from "./editing.ts";
export { loadEnvConfig, saveEnvConfig } from "./environment.ts";
export { applyLocalWorkspaceFolderFileChanged, loadFolderFiles } from "./folder-files.ts";
export { applyLocalProjectFilesChanged, loadFiles } from "./project-files.ts";
export { pullServerVersionToLocal } from "./pulling.ts";
export { refreshCurrentFiles } from "./refreshing.ts";
export { saveDraft, saveOpenProject } from "./saving.ts";
export { runOrvantaCli } from "./tool-commands.ts";
export { ensureSavedBeforeAction } from "./unsaved-files.ts";
export { loadVersions } from "./versions.ts";
export { stopWatching } from "./watching.ts";
