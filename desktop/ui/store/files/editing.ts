/*
 * Puts typed text into the shared desktop store, tells which files are unsaved, and moves the
 * editor from one file to another. Typing is worked out by the model as a change and merged into
 * the state together with the project lists. A switch to another file first goes through the
 * question about unsaved texts; after that a project's file is just recorded as selected, while a
 * folder's file is read and watched before it is shown.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import {
  changeFileContent,
  readSelectedFileContextKey,
  rememberSelectedWorkflowFilePath,
} from "../../model/files/index.ts";
import { createProjectListsPatch } from "../record/list-patches.ts";
import { showErrorUntil, useDesktopStore } from "../record/index.ts";
import { isStructureSource, scheduleLocalStructurePreview } from "../structure/index.ts";
import { showFolderFile, startFolderFileSelection } from "./folder-files.ts";
import { ensureSavedBeforeAction } from "./unsaved-files.ts";
import { isWatchingFolderFile } from "./watching.ts";

/** Takes in what the user types. Called for every key, so it costs no more than the change. */
export function updateFileContent(path: string, text: string): void {
  const state = useDesktopStore.getState();
  const change = changeFileContent(state, path, text);
  // Without a change the store is not set, so its subscribers are not woken.
  if (!change) return;
  useDesktopStore.setState(createProjectListsPatch(state, change));
  const { selectedWorkflow } = state;
  if (selectedWorkflow && isStructureSource(path)) scheduleLocalStructurePreview(selectedWorkflow);
}

export function hasUnsavedChanges(): boolean {
  return useDesktopStore.getState().dirtyFilePaths.length > 0;
}

export function isFileDirty(path: string): boolean {
  return useDesktopStore.getState().dirtyFilePaths.includes(path);
}

/** Opens a file in the editor, unless the user would rather stay with what is not saved yet. */
export async function setSelectedFilePath(path: string): Promise<void> {
  // Choosing the file that is already shown asks nothing and merely records the path again.
  if (!isShown(path)) {
    const action = translateDesktop("actionSwitchFile");
    if (!(await ensureSavedBeforeAction(action))) return;
    // Read after the question, because the open folder may have changed while the user was
    // deciding.
    const { selectedWorkspaceFolderId: folderId } = useDesktopStore.getState();
    if (folderId) return openFolderFile(folderId, path);
  }
  useDesktopStore.setState((state) => ({
    selectedFilePath: path,
    selectedFilePathsByWorkflow: rememberSelectedWorkflowFilePath(
      state.selectedFilePathsByWorkflow,
      readSelectedFileContextKey(state),
      path,
    ),
  }));
}

/**
 * In a folder, being selected is not enough: the file must also have been read and still be
 * watched. Otherwise choosing it again reads it anew.
 */
function isShown(path: string): boolean {
  const {
    selectedFilePath,
    selectedWorkspaceFolderId: folderId,
    files,
    fileEntries,
  } = useDesktopStore.getState();
  if (path !== selectedFilePath) return false;
  if (!folderId) return true;
  const isRead =
    files.some((file) => file.path === path) ||
    fileEntries.some((entry) => entry.path === path && entry.preview !== "unknown");
  return isRead && isWatchingFolderFile(folderId, path);
}

async function openFolderFile(folderId: string, path: string): Promise<void> {
  // Taken before the read, so that a later choice makes this one outdated and its result or error
  // is dropped.
  const isCurrent = startFolderFileSelection(folderId);
  try {
    await showFolderFile(folderId, path, isCurrent);
  } catch (error) {
    if (!isCurrent()) return;
    // The path changes only once a read succeeds, so this is the file from before, and the error
    // stands until another path is selected.
    const { selectedFilePath: shownPath } = useDesktopStore.getState();
    showErrorUntil(({ selectedFilePath }) => selectedFilePath !== shownPath, error);
  }
}
