/*
 * Lists attachments as buttons or thumbnails and lets the user look at them, download them or
 * remove them, as far as the caller passes the callbacks for it. A click goes to show, which opens
 * the picture dialog for an image that can be resolved and otherwise hands the file to open. Open
 * awaits the caller's callback and reports the outcome below the list. Both clear an earlier error
 * first, so an old failure doesn't stand beside a new attempt.
 */
import { translateOrvantaError } from "@orvanta/shared/i18n";
import { Download, File, Image, X } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Button, DesktopIconButton } from "../../../kit/controls/index.ts";
import { ImagePreviewDialog, useOwnedAddress } from "../../../kit/pictures/index.ts";
import type { WorkflowFileReference } from "../../../model/conversations/index.ts";
import { formatFileSize, isImageFileReference } from "../../../model/params/index.ts";
import { createAttachmentPreviewKey, type AttachmentActions } from "./attachment-actions.ts";
import { ImageAttachmentButton } from "./image-attachment-button.tsx";
import styles from "./attachments.module.css";

interface AttachmentStripProps extends AttachmentActions {
  attachments: WorkflowFileReference[];
  compact?: boolean;
  /** Shows pictures as such. `--attachment-size` is theirs. */
  thumbnail?: boolean;
  /**
   * Gets the id, not the file; the strip keeps no list of its own, so the entry goes when the
   * caller passes fewer attachments.
   */
  onRemove?(fileId: string): void;
}

export function AttachmentStrip(props: AttachmentStripProps) {
  const { attachments, compact, thumbnail, onRemove } = props;
  const { onOpenAttachment, onResolveAttachmentPreview } = props;
  const { t } = useTranslation("common");
  const [busyId, setBusyId] = useState<string>();
  const [error, setError] = useState<string>();
  const [savedName, setSavedName] = useState<string>();
  const [previewed, setPreviewed] = useState<WorkflowFileReference>();
  // Comes after the state hooks, so that a list that becomes empty and fills again calls the same
  // hooks in the same order.
  if (attachments.length === 0) return undefined;

  // Being an image is not enough: without a resolver there is no address to show, and the click
  // opens the file instead.
  const hasPreview = (file: WorkflowFileReference) =>
    onResolveAttachmentPreview !== undefined && isImageFileReference(file);

  // Failures end here as a translated message, which is why callers can drop the promise with
  // void. The busy mark is taken away on success and failure alike.
  async function open(file: WorkflowFileReference, download: boolean): Promise<void> {
    setBusyId(file.id);
    setError(undefined);
    setSavedName(undefined);
    try {
      await onOpenAttachment?.(file, { download });
      setSavedName(file.name);
    } catch (failure) {
      setError(translateOrvantaError(failure));
    } finally {
      setBusyId(undefined);
    }
  }

  function show(file: WorkflowFileReference): void {
    if (!hasPreview(file)) return void open(file, false);
    setError(undefined);
    setPreviewed(file);
  }

  return (
    <div className={styles.strip} data-compact={compact || undefined}>
      {attachments.map((file) => {
        const isImage = isImageFileReference(file);
        // With neither a preview nor a way to open it, the entry is still shown, but its button is
        // disabled and no download is offered.
        const isClickable = hasPreview(file) || onOpenAttachment !== undefined;
        // Shared by the thumbnail and the plain button, so both behave alike on a click and show
        // the same busy state.
        const main = {
          disabled: !isClickable,
          isBusy: busyId === file.id,
          onClick: () => show(file),
        };
        // With thumbnail set, images become pictures while other files keep the button with name
        // and size. The download button is left out for both kinds then.
        return (
          <span key={file.id} className={styles.entry} data-thumbnail={thumbnail && isImage}>
            {thumbnail && isImage ? (
              <ImageAttachmentButton {...main} file={file} onResolve={onResolveAttachmentPreview} />
            ) : (
              <Button {...main} size="sm" variant="ghost" className={styles.file} title={file.name}>
                {isImage ? <Image /> : <File />}
                <span>{file.name}</span>
                <small>{formatFileSize(file.size)}</small>
              </Button>
            )}
            {isClickable && !thumbnail && (
              <DesktopIconButton
                size="sm"
                title={t("attachmentDownload")}
                aria-label={t("attachmentDownloadName", { name: file.name })}
                onClick={() => void open(file, true)}
              >
                <Download />
              </DesktopIconButton>
            )}
            {onRemove && (
              <DesktopIconButton
                size="sm"
                className={styles.remove}
                title={t("attachmentRemove")}
                aria-label={t("attachmentRemoveName", { name: file.name })}
                onClick={() => onRemove(file.id)}
              >
                <X />
              </DesktopIconButton>
            )}
          </span>
        );
      })}
      {savedName !== undefined && (
        <p role="status" className={styles.note}>
          {t("attachmentSaved", { name: savedName })}
        </p>
      )}
      {error && (
        <p role="alert" className={styles.error}>
          {error}
        </p>
      )}
      {previewed && (
        <AttachmentPreview
          file={previewed}
          onResolve={onResolveAttachmentPreview}
          onClose={() => setPreviewed(undefined)}
        />
      )}
    </div>
  );
}

interface AttachmentPreviewProps {
  file: WorkflowFileReference;
  onResolve: AttachmentActions["onResolveAttachmentPreview"];
  onClose(): void;
}

/**
 * Mounted while a picture is previewed. The key passed to the hook leaves out the file's name, so
 * a renamed file still counts as the same picture.
 */
function AttachmentPreview({ file, onResolve, onClose }: AttachmentPreviewProps) {
  const { address, isLoading, error } = useOwnedAddress(
    createAttachmentPreviewKey(file),
    onResolve && (() => onResolve(file)),
  );
  // The error is compared with undefined, so that a failure with a falsy value is still translated
  // and passed on.
  return (
    <ImagePreviewDialog
      title={file.name}
      subtitle={formatFileSize(file.size)}
      src={address}
      loading={isLoading}
      error={error === undefined ? undefined : translateOrvantaError(error, "")}
      onClose={onClose}
    />
  );
}
