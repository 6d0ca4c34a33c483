/** The files that belong to runs and messages, as the page shows and saves them. */
export { openAttachment, resolveAttachmentPreview } from "./attachments.ts";
export {
  addClipboardImageToWorkflowFiles,
  addParamClipboardImage,
  showUploadError,
  uploadParamFiles,
  uploadRawWorkflowFiles,
  uploadWorkflowFiles,
} from "./uploads.ts";
