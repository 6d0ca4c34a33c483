/*
 * Builds the table of operations through which projects and workspace folders are reached. Those
 * that need nothing of the application are passed on as they are; the rest are wrapped here to add
 * a folder dialog, the store, running work, terminals or file watchers, all taken from the one
 * host object. Removal is where several of these meet, in a fixed order of awaited steps.
 */
import type { DesktopShell } from "../../shell/index.ts";
import type { RoomHandlers } from "../bridge/room-handlers.ts";
import type { HostStore } from "../store/index.ts";
import { cloneLocalProject, createLocalProjectFromFiles } from "./create-project.ts";
import { findCurrentProject, findCurrentProjectId } from "./current-project.ts";
import type { LocalProjectOperations } from "./operations.ts";
import { readLocalProjectEnvConfig, saveLocalProjectEnvConfig } from "./project-env.ts";
import { updateLocalProjectInfo } from "./project-info.ts";
import { listLocalProjects } from "./project-list.ts";
import { inspectLocalProjectUpload, readLocalProjectFiles } from "./read-project.ts";
import { readLocalProjectReadmeAsset } from "./readme-asset.ts";
import { importLocalProjectFolder } from "./register-project.ts";
import { removeLocalProjectRegistration } from "./remove-project.ts";
import { replaceLocalProjectFiles, saveLocalProjectFiles } from "./save-project.ts";
import type { HostFileWatchers } from "./watchers/host-file-watchers.ts";
import {
  listLocalWorkspaceFolders,
  readLocalWorkspaceFolderFile,
  readLocalWorkspaceFolderFiles,
  removeLocalWorkspaceFolderRegistration,
  saveLocalWorkspaceFolderFiles,
} from "./workspace-folders.ts";
import { openLocalWorkspaceDirectory, resolveLocalWorkspaceTarget } from "./workspace-targets.ts";

/** What the projects on this machine need of the application. */
export interface LocalProjectHost {
  readonly options: {
    shell: Pick<DesktopShell, "directories" | "openDirectory" | "pickDirectory">;
  };
  readonly store: Pick<HostStore, "getLocalDesktopStore" | "withLocalRunFileReferenceWrite">;
  readonly fileWatchers: HostFileWatchers;
  readonly toolRequests: {
    isProjectRunning(projectId: string): boolean;
    cancelProjectRuns(projectId: string): Promise<void>;
  };
  readonly terminals: { killUnlisted(): Promise<void> };
}

/** The projects on this machine, and the folders that the user has opened beside them. */
export function createLocalProjectHandlers({
  options: { shell },
  store,
  fileWatchers,
  toolRequests,
  terminals,
}: LocalProjectHost): RoomHandlers<LocalProjectOperations> {
  return {
    listLocalProjects,
    findCurrentProjectId,
    // A closed dialog gives no folder, and the answer is then null with nothing imported.
    async importLocalProjectFolder() {
      const folder = await shell.pickDirectory({ title: "导入项目文件夹" });
      return folder ? importLocalProjectFolder(folder) : null;
    },
    async openLocalWorkspaceDirectory() {
      const folder = await shell.pickDirectory({ title: "打开文件夹", buttonLabel: "打开" });
      return folder ? openLocalWorkspaceDirectory(folder) : null;
    },
    openLocalProjectCopy: importLocalProjectFolder,
    // Merely answers the path; nothing is registered. Null where none was chosen.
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
    updateLocalProjectInfo,
    inspectLocalProjectUpload,
    async openLocalProjectFolder(projectId) {
      // Also one that is no valid project at the moment: its folder is where that can be mended.
      const { folderPath } = await findCurrentProject(projectId);
      // The shell's reason is kept inside a message that names what failed.
      try {
        await shell.openDirectory(folderPath);
      } catch (error) {
        throw new Error(`无法打开本地项目目录：${(error as Error).message}`);
      }
    },
    // Gathers what a removal would affect: three schedules and no run give a scheduleCount of 3
    // and an isRunning of false.
    inspectLocalProjectRemoval(projectId) {
      const database = store.getLocalDesktopStore();
      return {
        scheduleCount: database.listWorkflowSchedules(projectId).length,
        isRunning: toolRequests.isProjectRunning(projectId),
      };
    },
    // The registration goes first: if that fails, nothing else is touched, and terminals, runs and
    // schedules stay as they were. Each later step waits for the one before.
    async removeLocalProjectRegistration(projectId) {
      const removed = await removeLocalProjectRegistration(projectId);
      // Nobody could reach them any more.
      await terminals.killUnlisted();
      // Awaited, so that the schedule state is deleted after the runs have been told to stop.
      await toolRequests.cancelProjectRuns(projectId);
      // A board's configurations stay with its other data: what it keeps for each hangs on their ids.
      await store.withLocalRunFileReferenceWrite((database) =>
        database.deleteWorkflowScheduleProjectState(projectId),
      );
      // The answer of the first step, handed back once the rest is done.
      return removed;
    },

    listLocalWorkspaceFolders,
    readLocalWorkspaceFolderFiles,
    readLocalWorkspaceFolderFile,
    saveLocalWorkspaceFolderFiles,
    // An error of the shell passes through unchanged here, unlike with a project.
    async openLocalWorkspaceFolder(folderId) {
      const { folderPath } = await resolveLocalWorkspaceTarget({ kind: "folder", folderId });
      await shell.openDirectory(folderPath);
    },
    async removeLocalWorkspaceFolderRegistration(folderId) {
      // Comes first here, while the folder is still registered. With the id alone, no single file
      // is named; unwatching below passes on whatever it is given to the same method.
      await fileWatchers.closeLocalWorkspaceFolderWatcher(folderId);
      const removed = await removeLocalWorkspaceFolderRegistration(folderId);
      await terminals.killUnlisted();
      return removed;
    },

    // Called on the object, as a method taken off it would lose its "this". The arguments are
    // passed on unchanged.
    watchLocalProjectFiles: (...project) => fileWatchers.watchLocalProjectFiles(...project),
    unwatchLocalProjectFiles: (projectId) => fileWatchers.unwatchLocalProjectFiles(projectId),
    watchLocalWorkspaceFolderFile: (...file) => fileWatchers.watchLocalWorkspaceFolderFile(...file),
    unwatchLocalWorkspaceFolderFile: (...file) =>
      fileWatchers.closeLocalWorkspaceFolderWatcher(...file),
  };
}
