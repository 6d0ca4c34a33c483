/** Writes the files of projects so that neither a failure nor a crash leaves half of them behind. */
export { isGitPath } from "./git-files.ts";
export { moveAllOrNone, type Move } from "./moves.ts";
export { formatPackageJson, updatePackageJson, type PackageJson } from "./package-json.ts";
export { pauseWhenDue } from "./pauses.ts";
export { replaceProjectFiles } from "./replace.ts";
export {
  createStagingPath,
  isStagedMoves,
  moveStagedFiles,
  undoStagedMoves,
  type MoveJournal,
  type StagedMoves,
} from "./staged-moves.ts";
export { isProcessRunning, isTemporaryFile, removeIfAbandoned } from "./temporary-files.ts";
export { createTemporaryFolder, removeAbandonedFolders } from "./temporary-folders.ts";
export {
  isEnvironmentPath,
  OWNER_ONLY,
  writeFileAtomically,
  writeJsonFileAtomically,
  writeWorkflowFilesToFolder,
} from "./write.ts";
export { isWindowsDeviceName } from "./windows-names.ts";
