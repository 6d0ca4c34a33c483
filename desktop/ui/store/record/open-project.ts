import type { WorkspaceTarget } from "@orvanta/shared/developer-assistant";
import type { ProjectSource } from "../../model/projects/index.ts";
import { noteDataOwner } from "./data-owner.ts";
import { useDesktopStore, type DesktopState } from "./state.ts";

/** Which project is open, and on which side; its id is empty while none or a folder is. */
export function readOpenProject(state: DesktopState = useDesktopStore.getState()): {
  workflowId: string;
  source: ProjectSource;
} {
  return { workflowId: state.selectedWorkflow, source: state.selectedProjectSource };
}

/** How the open project or folder is called in a project action. */
export function readOpenProjectKey(state: DesktopState = useDesktopStore.getState()): string {
  const { workflowId, source } = readOpenProject(state);
  const { selectedWorkspaceFolderId: folderId } = state;
  return folderId ? `folder:${folderId}` : `${source}:${workflowId}`;
}

/**
 * Notes what is open, before a wait. Afterwards the function tells whether it still is: an answer for a
 * project or folder that the user has left, or for its other side, no longer counts. Nor does one for a
 * named project that isn't the open one, or for somebody who has had it open on the server before.
 */
export function noteOpenProject(
  projectId = useDesktopStore.getState().selectedWorkflow,
): () => boolean {
  const isNamed = projectId === useDesktopStore.getState().selectedWorkflow;
  const noted = readOpenProjectKey();
  const isSameOwner = noteDataOwner();
  return () =>
    isNamed &&
    noted === readOpenProjectKey() &&
    (isSameOwner() || readOpenProject().source === "local");
}

/** What is open on this machine; nothing for a project on the server. */
export function readOpenTarget(state: DesktopState): WorkspaceTarget | undefined {
  const { selectedWorkspaceFolderId: folderId } = state;
  if (folderId) return { kind: "folder", folderId };
  const { workflowId, source } = readOpenProject(state);
  if (!workflowId || source === "server") return undefined;
  return { kind: "project", projectId: workflowId };
}

export function isLocalProjectOpen(projectId: string): boolean {
  const { workflowId, source } = readOpenProject();
  return workflowId === projectId && source === "local";
}
