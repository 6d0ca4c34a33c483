/*
 * Shows the files of a message as a strip of thumbnails, with removal left to the caller and
 * opening and previews to the store.
 */
import type { WorkflowFileReference } from "../../../model/conversations/index.ts";
import { openAttachment, resolveAttachmentPreview } from "../../../store/index.ts";
import { AttachmentStrip } from "../../input/attachments/index.ts";
import styles from "./composer.module.css";

interface MessageFilesProps {
  files: WorkflowFileReference[];
  /**
   * Gets only the id; whoever owns the list takes the file out of it.
   */
  onRemove(fileId: string): void;
}

/** The files that go with the message; nothing without any. */
export function MessageFiles({ files, onRemove }: MessageFilesProps) {
  if (files.length === 0) return undefined;
  return (
    <div className={styles.attachments}>
      <AttachmentStrip
        thumbnail
        attachments={files}
        onRemove={onRemove}
        onOpenAttachment={openAttachment}
        onResolveAttachmentPreview={resolveAttachmentPreview}
      />
    </div>
  );
}
