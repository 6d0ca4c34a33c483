/** The files of the open folder, of which only the shown one and unsaved ones are kept. */
import type {
  LocalWorkspaceFolderFileChangedEvent,
  LocalWorkspaceFolderFilesResult,
} from "../../../host/local-projects/types.ts";
import {
  createFolderContextKey,
  createLocalWorkspaceFolderFilePatch,
  createLocalWorkspaceFolderFileSelectionPatch,
  createWorkflowFileSelectionPatch,
  forgetSelectedWorkflowFilePath,
  rememberSelectedWorkflowFilePath,
  removeFileContentMapKey,
  replaceFolder,
  takeDiskFiles,
} from "../../model/files/index.ts";
import { createProjectListsPatch } from "../record/list-patches.ts";
import {
  createNewestCheck,
  showError,
  showErrorUntil,
  useDesktopStore,
  type DesktopState,
} from "../record/index.ts";
import {
  isWatchingFolderFile,
  readLocalWorkspaceFolderFileIndex,
  stopWatching,
  watchLocalWorkspaceFolderFile,
} from "./watching.ts";

/** What is still being read for the file before is dropped. */
const startSelection = createNewestCheck();

/** Answers whether nothing else has been chosen since, and the folder is still open. */
export function startFolderFileSelection(folderId: string): () => boolean {
  const isNewest = startSelection();
  return () => isNewest() && useDesktopStore.getState().selectedWorkspaceFolderId === folderId;
}

/** Reads the file, shows it, and has it watched. Answers whether it is shown. */
export async function showFolderFile(
  folderId: string,
  path: string,
  isCurrent: () => boolean,
): Promise<boolean> {
  const result = await watchLocalWorkspaceFolderFile(folderId, path);
  if (!isCurrent()) return false;
  useDesktopStore.setState((state) => ({
    ...createLocalWorkspaceFolderFileSelectionPatch(state, result),
    selectedFilePath: path,
    selectedFilePathsByWorkflow: rememberSelectedWorkflowFilePath(
      state.selectedFilePathsByWorkflow,
      createFolderContextKey(folderId),
      path,
    ),
  }));
  return true;
}

/**
 * Lists the files of the open folder, and reads the one that is shown. Answers whether that still counts;
 * fails where the folder can't be read.
 */
export async function loadFolderFiles(folderId: string): Promise<boolean> {
  const isCurrent = startFolderFileSelection(folderId);
  const index = await readLocalWorkspaceFolderFileIndex(folderId);
  if (!isCurrent()) return false;
  useDesktopStore.setState((state) => createFolderIndexPatch(state, index));
  const { selectedFilePath } = useDesktopStore.getState();
  try {
    return selectedFilePath === "" || (await showFolderFile(folderId, selectedFilePath, isCurrent));
  } catch (error) {
    if (!isCurrent()) return false;
    // It may be the only one that can't be read.
    useDesktopStore.setState({ selectedFilePath: "" });
    showErrorUntil((state) => state.selectedFilePath !== "", error);
    return true;
  }
}

/** The folder with the list of its files. Of their texts only unsaved ones are there yet. */
function createFolderIndexPatch(
  state: DesktopState,
  { folder, ...disk }: LocalWorkspaceFolderFilesResult,
): Partial<DesktopState> {
  const buffers = takeDiskFiles(state, disk);
  const contextKey = createFolderContextKey(folder.id);
  return createProjectListsPatch(state, {
    ...buffers,
    ...createWorkflowFileSelectionPatch(state, contextKey, buffers.fileEntries),
    localWorkspaceFolders: replaceFolder(state.localWorkspaceFolders, folder),
    selectedWorkflowName: folder.name,
  });
}

/** The shown file of the open folder was changed or deleted, by whatever program. */
export function applyLocalWorkspaceFolderFileChanged(
  event: LocalWorkspaceFolderFileChangedEvent,
): void {
  const { folderId, changedPath } = event;
  const { selectedWorkspaceFolderId, selectedFilePath, dirtyFilePaths } =
    useDesktopStore.getState();
  if (folderId !== selectedWorkspaceFolderId) return;
  if (!event.ok) {
    if (changedPath !== "" && changedPath !== selectedFilePath) return;
    if (isWatchingFolderFile(folderId, changedPath || selectedFilePath)) stopWatching();
    showError(event);
    return;
  }
  if (changedPath !== selectedFilePath) return;
  if (!event.deleted) {
    const { result } = event;
    useDesktopStore.setState((state) => ({
      ...createLocalWorkspaceFolderFilePatch(state, result),
      selectedWorkflowName: result.folder.name,
    }));
    return;
  }
  const isDirty = dirtyFilePaths.includes(changedPath);
  if (!isDirty) {
    startFolderFileSelection(folderId);
    stopWatching();
  }
  useDesktopStore.setState((state) =>
    createProjectListsPatch(state, {
      localWorkspaceFolders: replaceFolder(state.localWorkspaceFolders, event.folder),
      // An unsaved text can still be saved.
      ...(!isDirty && removeFile(state, folderId, changedPath)),
    }),
  );
}

function removeFile(state: DesktopState, folderId: string, path: string): Partial<DesktopState> {
  const isOther = (file: { path: string }) => file.path !== path;
  return {
    files: state.files.filter(isOther),
    fileEntries: state.fileEntries.filter(isOther),
    savedFileContents: removeFileContentMapKey(state.savedFileContents, path),
    selectedFilePath: "",
    selectedFilePathsByWorkflow: forgetSelectedWorkflowFilePath(
      state.selectedFilePathsByWorkflow,
      createFolderContextKey(folderId),
    ),
  };
}
