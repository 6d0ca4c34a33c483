/*
 * Asks for confirmation, then runs the install action through the store. Whether it is running is
 * read from the store as well, so the buttons and the dialog follow the action itself. The parent
 * decides whether the dialog is rendered, and onClose tells it to stop.
 */
import { useTranslation } from "react-i18next";
import type { DesktopUpdateState } from "../../../host/bridge/index.ts";
import { Button } from "../../kit/controls/index.ts";
import {
  Dialog,
  DialogBody,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from "../../kit/overlays/index.ts";
import { runUpdateAction, useDesktopUpdates } from "../../store/index.ts";

interface InstallUpdateDialogProps {
  /**
   * Handed down anew whenever the panel renders, so canInstall may turn false while the question
   * is open and disable the confirming button.
   */
  state: DesktopUpdateState;
  onClose(): void;
}

/** Asks before the application closes for its update. */
export function InstallUpdateDialog({ state, onClose }: InstallUpdateDialogProps) {
  const { t } = useTranslation("desktop");
  const isInstalling = useDesktopUpdates(({ action }) => action === "install");
  const { availableVersion, currentVersion, feedUrl, canInstall } = state;
  // The parts are joined without a separator, so any space between them has to come from the
  // translations. Versions 0.1.4 and 9.1.0-alpha.1 begin the text with "Current version 0.1.4 ->
  // 9.1.0-alpha.1"; without an available version the second part is empty.
  const versions = [
    t("currentVersionLabel", { version: currentVersion }),
    availableVersion ? t("updateArrowToVersion", { version: availableVersion }) : "",
    t("updateInstallSource", { source: feedUrl }),
  ];

  // The dialog stays and shows the work until the action has settled. Closing it first would hide
  // that the installation is under way.
  async function install(): Promise<void> {
    await runUpdateAction("install");
    // Where the application goes on, what keeps it from closing stands behind the dialog.
    onClose();
  }

  return (
    <Dialog onOpenChange={onClose} isBusy={isInstalling}>
      <DialogContent width="440px">
        <DialogHeader>
          <DialogTitle>{t("restartAndInstallUpdate")}</DialogTitle>
          <DialogDescription>
            {t("restartAndInstallUpdateDescription", {
              version: availableVersion || t("newVersion"),
            })}
          </DialogDescription>
        </DialogHeader>
        <DialogBody>
          <p>{versions.join("")}</p>
        </DialogBody>
        <DialogFooter>
          <Button disabled={isInstalling} onClick={onClose}>
            {t("installLater")}
          </Button>
          <Button
            variant="primary"
            disabled={!canInstall}
            isBusy={isInstalling}
            onClick={() => void install()}
          >
            {t(isInstalling ? "restarting" : "restartAndInstall")}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
