import type { ProjectSummary } from "../../model/projects/index.ts";
import {
  readOpenProjectKey,
  useDesktopStore,
  type DesktopState,
  type ProjectActionState,
} from "../../store/index.ts";

export interface WorkspaceAccess {
  /** A project on this machine whose sources are the user's own. */
  canEditProject: boolean;
  canPublish: boolean;
  /** Whether files can be saved: those of such a project, or of a folder that is still there. */
  canSave: boolean;
  /** Whether files can be read again from this disk. */
  canRefresh: boolean;
}

/** What the user may do with the open project or folder. */
export function useWorkspaceAccess(project: ProjectSummary | undefined): WorkspaceAccess {
  const isFolderAvailable = useDesktopStore(
    ({ localWorkspaceFolders, selectedWorkspaceFolderId }) =>
      localWorkspaceFolders.some(
        ({ id, available }) => id === selectedWorkspaceFolderId && available,
      ),
  );
  const canEditProject = project?.local?.capabilities.editSource ?? false;
  return {
    canEditProject,
    canPublish: project?.local?.capabilities.publish ?? false,
    canSave: canEditProject || isFolderAvailable,
    canRefresh: project?.local !== undefined || isFolderAvailable,
  };
}

/** While something is done to what is open, or to the lists, nothing else can begin. */
export function useIsWorkspaceBusy(): boolean {
  return useDesktopStore((state) => state.loading || readRunningAction(state) !== undefined);
}

export function useRunningAction(): RunningAction | undefined {
  return useDesktopStore(readRunningAction);
}

type RunningAction = ProjectActionState["action"];

/** What is being done to the open project or folder. */
function readRunningAction(state: DesktopState): RunningAction | undefined {
  const { projectAction } = state;
  return projectAction?.key === readOpenProjectKey(state) ? projectAction.action : undefined;
}
