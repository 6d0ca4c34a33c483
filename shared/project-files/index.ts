/** Writes the files of projects so that neither a failure nor a crash leaves half of them behind. */
export { moveAllOrNone, type Move } from "./moves.ts";
export { formatPackageJson, updatePackageJson, type PackageJson } from "./package-json.ts";
export { pauseWhenDue } from "./pauses.ts";
export { replaceProjectFiles, undoReplacement, type Replacement } from "./replace.ts";
export {
  isTemporaryFile,
  writeFileAtomically,
  writeJsonFileAtomically,
  writeWorkflowFilesToFolder,
} from "./write.ts";
