import { i18n } from "@orvanta/shared/i18n";
import type { WorkflowFileReference } from "../../model/conversations/index.ts";
import { isImageFileReference } from "../../model/params/index.ts";
import { apiClient } from "../../server/index.ts";

/** A download has begun by then, and reads on without the address. */
const DOWNLOAD_MS = 2000;

/** The address of an image. It holds the content until whoever asked for it revokes it. */
export async function resolveAttachmentPreview(
  file: WorkflowFileReference,
): Promise<string | undefined> {
  return isImageFileReference(file) ? URL.createObjectURL(await readContent(file)) : undefined;
}

/** Saves a file among the user's downloads. An image that is only to be seen has its preview. */
export async function openAttachment(
  file: WorkflowFileReference,
  { download }: { download: boolean },
): Promise<void> {
  if (!download && isImageFileReference(file)) return;
  const content = await readContent(file, { download });
  const address = URL.createObjectURL(content);
  const name = content instanceof File ? content.name : file.name;
  Object.assign(document.createElement("a"), { href: address, download: name }).click();
  setTimeout(() => URL.revokeObjectURL(address), DOWNLOAD_MS);
}

async function readContent(
  { id, storage }: WorkflowFileReference,
  options?: { download: boolean },
): Promise<Blob> {
  if (storage === "server") return apiClient.getWorkflowFileBlob(id, options);
  try {
    return await window.orvantaDesktop.openLocalWorkflowFile(id);
  } catch (cause) {
    // It would name the folder in which the application keeps its files.
    throw new Error(i18n.t("workflowFileReadFailed"), { cause });
  }
}
