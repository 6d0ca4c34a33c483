import type { WorkflowFileReference } from "../../../model/conversations/index.ts";

type Address = string | null | undefined;

/** What whoever shows attachments lets the user do with them. */
export interface AttachmentActions {
  /** Opens a file, or saves it. */
  onOpenAttachment?(file: WorkflowFileReference, options: { download: boolean }): unknown;
  /** Answers where the picture is. A "blob:" address belongs to the view that asked for it. */
  onResolveAttachmentPreview?(file: WorkflowFileReference): Address | Promise<Address>;
}

/** What makes a file another picture; a new name does not. */
export function createAttachmentPreviewKey(file: WorkflowFileReference): string {
  const { id, storage, workflowId, conversationId, kind, mimeType, size } = file;
  return [id, storage, workflowId, conversationId, kind, mimeType, size].join("|");
}
