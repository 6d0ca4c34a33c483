import { Image } from "lucide-react";
import { useTranslation } from "react-i18next";
import { useOwnedAddress } from "../../../kit/pictures/index.ts";
import { Ring } from "../../../kit/states/index.ts";
import type { WorkflowFileReference } from "../../../model/conversations/index.ts";
import { createAttachmentPreviewKey, type AttachmentActions } from "./attachment-actions.ts";
import styles from "./attachments.module.css";

interface ImageAttachmentButtonProps {
  file: WorkflowFileReference;
  isBusy?: boolean;
  disabled?: boolean;
  onResolve: AttachmentActions["onResolveAttachmentPreview"];
  onClick(): void;
}

/** The picture itself, small; as long as there is none, its icon. */
export function ImageAttachmentButton(props: ImageAttachmentButtonProps) {
  const { file, isBusy, disabled, onResolve, onClick } = props;
  const { t } = useTranslation("common");
  const { address } = useOwnedAddress(
    createAttachmentPreviewKey(file),
    onResolve && (() => onResolve(file)),
  );
  const name = t("attachmentPreview", { name: file.name });
  return (
    <button
      type="button"
      className={styles.thumbnail}
      aria-label={name}
      title={name}
      disabled={disabled || isBusy}
      onClick={onClick}
    >
      {address ? <img src={address} alt={file.name} loading="lazy" /> : <Image />}
      {isBusy && <Ring />}
    </button>
  );
}
