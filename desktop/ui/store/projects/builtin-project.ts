import type { BuiltinProjectState } from "../../../host/bridge/index.ts";
import { refreshLocalProjects } from "../connection/index.ts";
import { stopWatching } from "../files/index.ts";
import { clearSelectedWorkflowState, useDesktopStore } from "../record/index.ts";
import { isLocalProjectOpen } from "../record/open-project.ts";
import { loadOpenProject } from "./opening.ts";

/**
 * The host has installed, updated or removed a built-in project, or only looked at it. Answers whether it
 * was open and is gone.
 */
export async function followBuiltinProject({
  workflowId,
  status,
}: Pick<BuiltinProjectState, "workflowId" | "status">): Promise<boolean> {
  const readFolder = () =>
    useDesktopStore.getState().localProjects.find(({ id }) => id === workflowId)?.folderPath;
  const folderBefore = readFolder();
  await refreshSoon();
  const folder = readFolder();
  if (!isLocalProjectOpen(workflowId)) return false;
  // Each version lies in a folder of its own.
  if (folder && folder !== folderBefore) await loadOpenProject();
  if (folder || status !== "not_installed") return false;
  stopWatching();
  useDesktopStore.setState(clearSelectedWorkflowState());
  return true;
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
