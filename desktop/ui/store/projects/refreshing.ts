import { translateDesktop } from "@orvanta/shared/i18n";
import { hasUnsavedChanges, loadEnvConfig, loadFiles, loadFolderFiles } from "../files/index.ts";
import { readOpenProjectKey } from "../record/open-project.ts";
import { beginProjectAction } from "../record/project-action.ts";
import { showError, useDesktopStore } from "../record/index.ts";
import { loadStructure } from "../structure/index.ts";
import { loadVersions } from "../versions/index.ts";
import { loadWorkflows } from "./load-workflows.ts";

/** Reads what is open anew. Answers whether that was done; unsaved changes stand in its way. */
export async function refreshCurrentFiles(): Promise<boolean> {
  const { selectedWorkspaceFolderId, selectedWorkflow, selectedTarget } =
    useDesktopStore.getState();
  if (!selectedWorkspaceFolderId && !selectedWorkflow) return false;
  if (hasUnsavedChanges()) {
    showError(translateDesktop("unsavedChangesBeforeRefresh"), 400);
    return false;
  }
  const end = beginProjectAction({ key: readOpenProjectKey(), action: "refresh" });
  try {
    if (selectedWorkspaceFolderId) return await refreshFolder(selectedWorkspaceFolderId);
    // A server that takes its time holds up nothing that lies on this machine.
    void loadVersions(selectedWorkflow);
    await Promise.all([
      // It stays open, also while its folder holds no valid project.
      loadWorkflows({ selectDefault: false }),
      loadFiles(selectedWorkflow, selectedTarget),
    ]);
    await Promise.all([loadStructure(), loadEnvConfig()]);
    return true;
  } finally {
    end();
  }
}

async function refreshFolder(folderId: string): Promise<boolean> {
  try {
    return await loadFolderFiles(folderId);
  } catch (error) {
    if (useDesktopStore.getState().selectedWorkspaceFolderId === folderId) showError(error);
    return false;
  }
}
