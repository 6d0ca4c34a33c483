/*
 * Draws a button that shows the picture of an attachment and calls onClick when pressed.
 * useOwnedAddress gets a key made from the file and, where onResolve is given, a function that
 * asks for the preview. The address it answers with goes into the image, and one that fails to
 * load gives way to an icon.
 */
import { File, Image } from "lucide-react";
import { useState } from "react";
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

/** The picture itself, small; as long as there is none, or where the file is none, an icon. */
export function ImageAttachmentButton(props: ImageAttachmentButtonProps) {
  const { file, isBusy, disabled, onResolve, onClick } = props;
  const { t } = useTranslation("common");
  const { address } = useOwnedAddress(
    createAttachmentPreviewKey(file),
    onResolve && (() => onResolve(file)),
  );
  // Holds the address that failed rather than a mere flag, so a new address for the file is tried
  // again.
  const [brokenAddress, setBrokenAddress] = useState<string>();
  const name = t("attachmentPreview", { name: file.name });
  // Image stands in until a load has failed, File from then on.
  const Icon = brokenAddress === undefined ? Image : File;
  return (
    <button
      type="button"
      className={styles.thumbnail}
      aria-label={name}
      title={name}
      disabled={disabled || isBusy}
      onClick={onClick}
    >
      {address && address !== brokenAddress ? (
        <img src={address} alt={file.name} onError={() => setBrokenAddress(address)} />
      ) : (
        <Icon />
      )}
      {isBusy && <Ring />}
    </button>
  );
}
