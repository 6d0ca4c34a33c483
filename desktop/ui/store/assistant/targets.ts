import type { WorkspaceTarget } from "@orvanta/shared/developer-assistant";
import { useDesktopStore } from "../record/index.ts";

/** Whether the developer assistant may work on it: on the user's own projects and folders of this machine. */
export function isAssistantTarget(target: WorkspaceTarget): boolean {
  const { localProjects, localWorkspaceFolders } = useDesktopStore.getState();
  return target.kind === "project"
    ? localProjects.some(({ id, origin }) => id === target.projectId && origin === "user")
    : localWorkspaceFolders.some(({ id, available }) => id === target.folderId && available);
}
