/*
 * Wraps a file input in a label, so that a press anywhere on the picture or its text opens the
 * file picker. The chosen image is handed to the parent, which does the upload and reports back
 * through isUploading and error.
 */
import type { WorkflowAuthUser } from "@orvanta/shared/auth-config";
import { Camera } from "lucide-react";
import { useTranslation } from "react-i18next";
import { UserAvatar } from "../../kit/identity/index.ts";
import { Alert, Ring } from "../../kit/states/index.ts";
import styles from "./avatar-field.module.css";

interface AvatarFieldProps {
  user: WorkflowAuthUser;
  isDisabled: boolean;
  isUploading: boolean;
  /**
   * Empty when there is nothing to report; then no alert is drawn.
   */
  error: string;
  onChoose(image: File): void;
}

/** The account's picture, which is also what one presses to choose another. */
export function AvatarField({ user, isDisabled, isUploading, error, onChoose }: AvatarFieldProps) {
  const { t } = useTranslation("desktop");
  const label = t(isUploading ? "uploadingAvatar" : "changeAvatar");
  return (
    <>
      <label className={styles.field} title={label}>
        <input
          type="file"
          accept="image/png,image/jpeg,image/gif,image/webp"
          aria-label={label}
          disabled={isDisabled}
          onChange={({ target }) => {
            // Taken before the input is cleared, since clearing also empties its file list. It's
            // undefined when nothing was chosen, and then onChoose isn't called.
            const image = target.files?.[0];
            // The same file can be chosen again.
            target.value = "";
            if (image) onChoose(image);
          }}
        />
        <UserAvatar user={user} size="lg">
          <span className={styles.mark}>{isUploading ? <Ring /> : <Camera />}</span>
        </UserAvatar>
        <span>
          <strong>{t("changeAvatar")}</strong>
          <small>{t("avatarFormatsHint")}</small>
        </span>
      </label>
      {error && <Alert message={error} />}
    </>
  );
}
