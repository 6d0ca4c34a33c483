/** A workspace folder may be large: its files are read one by one, and only what is in use is kept. */
import type {
  LocalWorkspaceFolderFileResult,
  LocalWorkspaceFolderFilesResult,
  LocalWorkspaceFolderSummary,
} from "../../../host/local-projects/types.ts";
import { computeDirtyFilePaths, upsertByPath } from "./buffers.ts";
import type { FileBuffers } from "./types.ts";

type FolderState = FileBuffers & { localWorkspaceFolders: LocalWorkspaceFolderSummary[] };

/** Takes in a file as the disk holds it now. A text that the user has typed stays. */
export function createLocalWorkspaceFolderFilePatch(
  state: FolderState,
  { folder, entry, file }: LocalWorkspaceFolderFileResult,
): FolderState {
  const { path } = entry;
  let { files, savedFileContents } = state;
  const isDirty = state.dirtyFilePaths.includes(path);
  if (file) {
    const buffer = isDirty ? files.find((known) => known.path === path) : undefined;
    files = upsertByPath(files, buffer ? { ...file, content: buffer.content } : file);
    savedFileContents = { ...savedFileContents, [path]: file.content };
  } else if (!isDirty) {
    files = files.filter((known) => known.path !== path);
    savedFileContents = removeFileContentMapKey(savedFileContents, path);
  }
  const dirtyFilePaths = computeDirtyFilePaths(files, savedFileContents);
  return {
    files,
    savedFileContents,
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
    const buffer = next.files.find((known) => known.path === path);
    const dirtyFilePaths = buffer && buffer.content !== file.content ? [path] : [];
    return createLocalWorkspaceFolderFilePatch(
      { ...next, dirtyFilePaths },
      { folder, entry, file },
    );
  }, state);
}

/** The folder that was touched last stands last. */
export function replaceFolder(
  folders: readonly LocalWorkspaceFolderSummary[],
  folder: LocalWorkspaceFolderSummary,
): LocalWorkspaceFolderSummary[] {
  return [...folders.filter(({ id }) => id !== folder.id), folder];
}

export function removeFileContentMapKey(
  contents: Record<string, string>,
  path: string,
): Record<string, string> {
  if (!Object.hasOwn(contents, path)) return contents;
  const { [path]: _removed, ...others } = contents;
  return others;
}
