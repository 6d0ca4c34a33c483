/*
 * Asks for confirmation before signing out and shows which account is meant. It neither signs out
 * nor closes itself: both wishes go to the parent, which decides when the dialog disappears and
 * says through isBusy that the work has begun.
 */
import { useTranslation } from "react-i18next";
import { Button } from "../kit/controls/index.ts";
import { DesktopUserBadge } from "../kit/identity/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../kit/overlays/index.ts";
import { Card } from "../kit/sheets/index.ts";
import { useSignedInUser } from "../store/index.ts";
import styles from "./logout-dialog.module.css";

interface LogoutDialogProps {
  /**
   * Disables the cancel button and turns the confirm button into a progress notice. Closing the
   * dialog by other means still calls onClose.
   */
  isBusy: boolean;
  /** A sign-out that is under way goes on all the same. */
  onClose: () => void;
  /**
   * Only starts the sign-out; the parent takes the dialog away when it's over.
   */
  onConfirm: () => void;
}

export function LogoutDialog({ isBusy, onClose, onConfirm }: LogoutDialogProps) {
  const { t } = useTranslation("desktop");
  // Can be missing, for instance once the session is gone while the dialog is still open. The
  // account card is then left out and the rest stays.
  const user = useSignedInUser();
  return (
    <Dialog onOpenChange={onClose}>
      <DialogContent width="440px">
        <DialogHeader>
          <DialogTitle>{t("logoutDialogTitle")}</DialogTitle>
          <DialogDescription>{t("logoutDialogDescription")}</DialogDescription>
        </DialogHeader>
        <DialogBody className={styles.body}>
          {user && (
            <Card className={styles.account}>
              <DesktopUserBadge
                user={{ ...user, displayName: user.displayName || t("currentAccount") }}
              />
            </Card>
          )}
          <p>{t("logoutDialogLocalWorkspaceNote")}</p>
        </DialogBody>
        <DialogFooter>
          <Button disabled={isBusy} onClick={onClose}>
            {t("cancel")}
          </Button>
          <Button variant="danger" isBusy={isBusy} onClick={onConfirm}>
            {t(isBusy ? "loggingOut" : "confirmLogout")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
