/** The managed files of runs. */
export { saveLocalWorkflowClipboardImage } from "./clipboard-image.ts";
export {
  assertLocalWorkflowFileId,
  deleteLocalWorkflowRunFile,
  openLocalWorkflowRunFile,
  readLocalWorkflowRunFile,
  saveLocalWorkflowRunFileBuffers,
  saveLocalWorkflowRunFiles,
  type LocalWorkflowFile,
} from "./run-files.ts";
