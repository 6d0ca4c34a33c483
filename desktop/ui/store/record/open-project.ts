import type { WorkspaceTarget } from "@orvanta/shared/developer-assistant";
import { useDesktopStore, type DesktopState } from "./index.ts";

/**
 * Notes what is open, before a wait. Afterwards the function tells whether it still is: an answer for a
 * project or folder that the user has left, or for its other side, no longer counts. Nor does one for a
 * named project that isn't the open one.
 */
export function noteOpenProject(
  projectId = useDesktopStore.getState().selectedWorkflow,
): () => boolean {
  const isNamed = projectId === useDesktopStore.getState().selectedWorkflow;
  const noted = readOpenProject();
  return () => isNamed && noted === readOpenProject();
}

function readOpenProject(): string {
  const { selectedWorkflow, selectedProjectSource, selectedWorkspaceFolderId } =
    useDesktopStore.getState();
  return JSON.stringify([selectedWorkflow, selectedProjectSource, selectedWorkspaceFolderId]);
}

/** What is open on this machine; nothing for a project on the server. */
export function readOpenTarget({
  selectedWorkspaceFolderId,
  selectedWorkflow,
  selectedProjectSource,
}: DesktopState): WorkspaceTarget | undefined {
  if (selectedWorkspaceFolderId) return { kind: "folder", folderId: selectedWorkspaceFolderId };
  if (!selectedWorkflow || selectedProjectSource === "server") return undefined;
  return { kind: "project", projectId: selectedWorkflow };
}

export function isLocalProjectOpen(projectId: string): boolean {
  const { selectedWorkflow, selectedProjectSource } = useDesktopStore.getState();
  return selectedWorkflow === projectId && selectedProjectSource === "local";
}
