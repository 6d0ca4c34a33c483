/** The files of the open project or folder: which one is shown, and what of them is not saved yet. */
export {
  changeFileContent,
  createFileContentMap,
  matchesDiskFiles,
  readBaseText,
  readFileContent,
  removeFileContentMapKey,
  takeDiskFiles,
} from "./buffers.ts";
export {
  createLocalWorkspaceFolderFilePatch,
  createLocalWorkspaceFolderFileSelectionPatch,
  createLocalWorkspaceFolderSavePatch,
  replaceFolder,
} from "./folder-files.ts";
export {
  createFolderContextKey,
  createWorkflowFileSelectionPatch,
  forgetSelectedWorkflowFilePath,
  readSelectedFileContextKey,
  rememberSelectedWorkflowFilePath,
} from "./selection.ts";
export type { BufferedFile, FileBuffers, FileSelection } from "./types.ts";
