/*
 * Readies the folder for the upload: unsaved edits are written first, then the host counts what
 * would be sent. Both steps pass their waits through `continueAfter`, which ties them to the
 * publication they were begun for.
 */
import { translateDesktop } from "@orvanta/shared/i18n";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { formatFileSize } from "../../model/params/index.ts";
import { saveOpenProject } from "../files/index.ts";
import { isLocalProjectOpen } from "../record/open-project.ts";
import { continueAfter, type Publication } from "./publication.ts";

/** The upload takes what lies in the folder. Whoever has left the project has saved it before. */
export async function saveForUpload(publication: Publication): Promise<void> {
  const { projectId } = publication;
  if (!isLocalProjectOpen(projectId)) return;
  await continueAfter(publication, saveOpenProject(projectId));
}

/** False when the user would rather say first which files stay here. */
export async function confirmUploadedFiles(publication: Publication): Promise<boolean> {
  const { workflowIgnoreConfigured, fileCount, totalBytes } = await continueAfter(
    publication,
    window.orvantaDesktop.inspectLocalProjectUpload(publication.projectId),
  );
  // Where ignore rules are configured, the user has already said what stays here, so no question
  // is put and the upload goes on.
  if (workflowIgnoreConfigured) return true;
  const question = requestDesktopConfirm({
    tone: "warning",
    title: translateDesktop("workflowignoreConfirmTitle"),
    description: translateDesktop("workflowignoreConfirmDescription"),
    details: [
      translateDesktop("workflowignoreFileCount", { count: fileCount }),
      translateDesktop("workflowignoreTotalSize", { size: formatFileSize(totalBytes) }),
      translateDesktop("workflowignoreSensitiveNotice"),
    ],
    confirmLabel: translateDesktop("continueUpload"),
    cancelLabel: translateDesktop("backToReview"),
  });
  // Resolves to the user's choice. The question can stay open for long, so this wait is bound to
  // the publication too.
  return continueAfter(publication, question);
}
