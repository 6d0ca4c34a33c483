/** A workspace folder may be large: its files are read one by one, and only what is in use is kept. */
import type {
  LocalWorkspaceFolderFileResult,
  LocalWorkspaceFolderFilesResult,
  LocalWorkspaceFolderSummary,
} from "../../../host/local-projects/types.ts";
import {
  computeDirtyFilePaths,
  removeFileContentMapKey,
  sortByPath,
  takeDiskFiles,
  upsertByPath,
} from "./buffers.ts";
import type { FileBuffers } from "./types.ts";

type FolderState = FileBuffers & { localWorkspaceFolders: LocalWorkspaceFolderSummary[] };

/** Takes in a file as the disk holds it now, by the rules of `takeDiskFiles`. The others stay as they are. */
export function createLocalWorkspaceFolderFilePatch(
  state: FolderState,
  { folder, entry, file }: LocalWorkspaceFolderFileResult,
  sent?: Record<string, string>,
): FolderState {
  const { path } = entry;
  const taken = takeDiskFiles(
    { ...state, files: state.files.filter((known) => known.path === path) },
    { files: file ? [file] : [], entries: [entry] },
    sent,
  );
  const files = sortByPath([...state.files.filter((known) => known.path !== path), ...taken.files]);
  const savedFileContents = {
    ...removeFileContentMapKey(state.savedFileContents, path),
    ...taken.savedFileContents,
  };
  const dirtyFilePaths = computeDirtyFilePaths(files, savedFileContents);
  return {
    files,
    savedFileContents,
    overtakenFileContents: {
      ...removeFileContentMapKey(state.overtakenFileContents, path),
      ...taken.overtakenFileContents,
    },
    dirtyFilePaths,
    fileEntries: upsertByPath(state.fileEntries, entry),
    localWorkspaceFolders: replaceFolder(state.localWorkspaceFolders, {
      ...folder,
      dirty: dirtyFilePaths.length > 0,
    }),
  };
}

/** The same when the user opens the file: of the others only unsaved texts are kept. */
export function createLocalWorkspaceFolderFileSelectionPatch(
  state: FolderState,
  result: LocalWorkspaceFolderFileResult,
): FolderState {
  const kept = new Set([...state.dirtyFilePaths, result.entry.path]);
  const reduced = {
    ...state,
    files: state.files.filter(({ path }) => kept.has(path)),
    savedFileContents: Object.fromEntries(
      Object.entries(state.savedFileContents).filter(([path]) => kept.has(path)),
    ),
  };
  return createLocalWorkspaceFolderFilePatch(reduced, result);
}

/** What was typed, or taken back, while the save ran stays unsaved. */
export function createLocalWorkspaceFolderSavePatch(
  state: FolderState,
  { folder, files, entries }: LocalWorkspaceFolderFilesResult,
): FolderState {
  return files.reduce((next, file) => {
    const { path, size } = file;
    const entry = entries.find((known) => known.path === path) ?? { path, size, preview: "text" };
    const sent = { [path]: file.content };
    return createLocalWorkspaceFolderFilePatch(next, { folder, entry, file }, sent);
  }, state);
}

/** The folder that was touched last stands last. */
export function replaceFolder(
  folders: readonly LocalWorkspaceFolderSummary[],
  folder: LocalWorkspaceFolderSummary,
): LocalWorkspaceFolderSummary[] {
  return [...folders.filter(({ id }) => id !== folder.id), folder];
}
