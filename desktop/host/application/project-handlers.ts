/*
 * Answers a page's requests about the projects and opened folders on this machine, mostly by
 * handing them straight to the local-projects functions, many of which stand in the returned
 * objects unwrapped. The wrappers add what those functions are not given here: the shell's folder
 * dialogs, the database and the file watchers. Removal has an order: a project's registration goes
 * before its stored state, while a folder's watcher ends before the folder's registration does.
 */
import type { HostHandlers } from "../bridge/index.ts";
import {
  cloneLocalProject,
  createLocalProjectFromFiles,
  findCurrentProject,
  findCurrentProjectId,
  importLocalProjectFolder,
  inspectLocalProjectUpload,
  listLocalProjects,
  listLocalWorkspaceFolders,
  openLocalWorkspaceDirectory,
  readLocalProjectEnvConfig,
  readLocalProjectFiles,
  readLocalProjectReadmeAsset,
  readLocalWorkspaceFolderFile,
  readLocalWorkspaceFolderFiles,
  removeLocalProjectRegistration,
  removeLocalWorkspaceFolderRegistration,
  replaceLocalProjectFiles,
  resolveLocalWorkspaceTarget,
  saveLocalProjectEnvConfig,
  saveLocalProjectFiles,
  saveLocalWorkspaceFolderFiles,
} from "../local-projects/index.ts";
import type { DesktopHost } from "./desktop-host.ts";

/** The projects on this machine. */
export function createProjectHandlers({ options: { shell }, store }: DesktopHost) {
  return {
    listLocalProjects,
    findCurrentProjectId,
    async importLocalProjectFolder() {
      const folder = await shell.pickDirectory({ title: "导入项目文件夹" });
      // Without a chosen folder nothing is imported, and the page gets null instead of an error.
      return folder ? importLocalProjectFolder(folder) : null;
    },
    async openLocalWorkspaceDirectory() {
      const folder = await shell.pickDirectory({ title: "打开文件夹", buttonLabel: "打开" });
      return folder ? openLocalWorkspaceDirectory(folder) : null;
    },
    async selectLocalProjectParentDir() {
      const folder = await shell.pickDirectory({
        title: "选择项目存放路径",
        buttonLabel: "选择路径",
        startDirectory: shell.directories.documents,
      });
      return folder ?? null;
    },
    createLocalProjectFromFiles,
    cloneLocalProject,
    readLocalProjectFiles,
    saveLocalProjectFiles,
    replaceLocalProjectFiles,
    readLocalProjectReadmeAsset,
    readLocalProjectEnvConfig,
    saveLocalProjectEnvConfig,
    inspectLocalProjectUpload,
    async openLocalProjectFolder(projectId) {
      // Also one that is no valid project at the moment: its folder is where that can be mended.
      const { folderPath } = await findCurrentProject(projectId);
      try {
        await shell.openDirectory(folderPath);
      } catch (error) {
        // Only a failure to open the folder gets this text; a failed lookup above reaches the page
        // with its own error.
        throw new Error(`无法打开本地项目目录：${(error as Error).message}`);
      }
    },
    async removeLocalProjectRegistration(projectId) {
      const removed = await removeLocalProjectRegistration(projectId);
      // Dropping this state can drop references to managed files, so both deletions run as one
      // reference write, which also schedules the clean-up of what nothing refers to any more. If
      // the removal above fails, this is not reached and the stored state stays.
      await store.withLocalRunFileReferenceWrite(() => {
        const database = store.getLocalDesktopStore();
        database.deleteKanbanProjectState(projectId);
        database.deleteWorkflowScheduleProjectState(projectId);
      });
      return removed;
    },
  } satisfies Partial<HostHandlers>;
}

/** The folders that the user has opened beside the projects. */
export function createWorkspaceFolderHandlers({ options: { shell }, fileWatchers }: DesktopHost) {
  return {
    listLocalWorkspaceFolders,
    readLocalWorkspaceFolderFiles,
    readLocalWorkspaceFolderFile,
    saveLocalWorkspaceFolderFiles,
    async openLocalWorkspaceFolder(folderId) {
      const { folderPath } = await resolveLocalWorkspaceTarget({ kind: "folder", folderId });
      await shell.openDirectory(folderPath);
    },
    async removeLocalWorkspaceFolderRegistration(folderId) {
      // Awaited first, so that no watcher outlives the registration of its folder. If closing
      // fails, the folder stays registered.
      await fileWatchers.closeLocalWorkspaceFolderWatcher(folderId);
      return removeLocalWorkspaceFolderRegistration(folderId);
    },
  } satisfies Partial<HostHandlers>;
}
