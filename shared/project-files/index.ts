/** Writes the files of projects so that neither a failure nor a crash leaves half of them behind. */
export { moveAllOrNone, undoMoves, type Move } from "./moves.ts";
export { pauseWhenDue } from "./pauses.ts";
export { replaceProjectFiles, type Replacement } from "./replace.ts";
export {
  isTemporaryFile,
  writeFileAtomically,
  writeJsonFileAtomically,
  writeWorkflowFilesToFolder,
} from "./write.ts";
