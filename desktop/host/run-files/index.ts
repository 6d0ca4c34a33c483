/** The managed files of runs. */
export { saveLocalWorkflowClipboardImage } from "./clipboard-image.ts";
export {
  assertLocalWorkflowFileId,
  deleteLocalWorkflowRunFile,
  openLocalWorkflowRunFile,
  readLocalWorkflowRunFile,
  saveLocalWorkflowRunFileBuffers,
  saveLocalWorkflowRunFiles,
} from "./run-files.ts";
