import type { BuiltinProjectState } from "../../../host/bridge/index.ts";
import { stopWatching } from "../files/index.ts";
import { clearSelectedWorkflowState, useDesktopStore } from "../record/index.ts";
import { isLocalProjectOpen } from "../record/open-project.ts";
import { loadOpenProject } from "./load-open-project.ts";
import { refreshLocalProjects } from "./project-lists.ts";

/**
 * The host has installed, updated or removed a built-in project, or only looked at it. Answers whether it
 * was open and is gone.
 */
export async function followBuiltinProject({
  workflowId,
  status,
}: Pick<BuiltinProjectState, "workflowId" | "status">): Promise<boolean> {
  const find = () => useDesktopStore.getState().localProjects.find(({ id }) => id === workflowId);
  const before = find();
  // An earlier look at the list may have missed it already. A project of the user's is none of this.
  const isRemoved = status === "not_installed" && before?.origin !== "user";
  const isLeft = isRemoved && isLocalProjectOpen(workflowId);
  if (isLeft) {
    // Before the list is read: whoever leaves the settings now would be led back to it.
    stopWatching();
    useDesktopStore.setState(clearSelectedWorkflowState());
  }
  await refreshSoon();
  const folder = find()?.folderPath;
  // Each version lies in a folder of its own.
  const isMoved = folder !== undefined && folder !== before?.folderPath;
  if (isMoved && isLocalProjectOpen(workflowId)) await loadOpenProject();
  return isLeft;
}

let refreshed: Promise<void> | undefined;

/** The host tells of all built-in projects at once; one look at the list serves them all. */
function refreshSoon(): Promise<void> {
  refreshed ??= new Promise((resolve) => setTimeout(resolve)).then(() => {
    refreshed = undefined;
    return refreshLocalProjects();
  });
  return refreshed;
}
