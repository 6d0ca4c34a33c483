import type { HostHandlers } from "../bridge/index.ts";
import {
  importLocalProjectFolder,
  listLocalProjects,
  listRegisteredLocalProjects,
  openLocalWorkspaceDirectory,
  readLocalProjectFiles,
  removeLocalProjectRegistration,
} from "../local-projects/index.ts";
import type { DesktopHost } from "./desktop-host.ts";

/** The projects on this machine. */
export function createProjectHandlers({ options: { shell }, store }: DesktopHost) {
  return {
    listLocalProjects,
    async importLocalProjectFolder() {
      const folder = await shell.pickDirectory({ title: "导入项目文件夹" });
      return folder ? importLocalProjectFolder(folder) : null;
    },
    async openLocalWorkspaceDirectory() {
      const folder = await shell.pickDirectory({ title: "打开文件夹", buttonLabel: "打开" });
      return folder ? openLocalWorkspaceDirectory(folder) : null;
    },
    readLocalProjectFiles,
    async openLocalProjectFolder(projectId) {
      // Also one that is no valid project at the moment: its folder is where that can be mended.
      const projects = await listRegisteredLocalProjects();
      const project = projects.find(({ id }) => id === projectId);
      if (!project) throw new Error(`Local project "${projectId}" is not imported.`);
      try {
        await shell.openDirectory(project.folderPath);
      } catch (error) {
        throw new Error(`无法打开本地项目目录：${(error as Error).message}`);
      }
    },
    async removeLocalProjectRegistration(projectId) {
      const removed = await removeLocalProjectRegistration(projectId);
      await store.withLocalRunFileReferenceWrite(() => {
        const database = store.getLocalDesktopStore();
        database.deleteKanbanProjectState(projectId);
        database.deleteWorkflowScheduleProjectState(projectId);
      });
      return removed;
    },
  } satisfies Partial<HostHandlers>;
}
