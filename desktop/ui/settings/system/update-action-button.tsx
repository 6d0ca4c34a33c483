/*
 * Shows one button for the update, chosen from the state in the store: install first, then
 * download, and otherwise check. The host's status and the action begun from the page together
 * decide whether it is busy, and a busy button is disabled. Download and check run through the
 * store, while installing is handed to the caller through onInstall.
 */
import { Download, Power, RefreshCw } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { useFocusAfterWork } from "../../kit/focus/index.ts";
import { runUpdateAction, useDesktopUpdates } from "../../store/index.ts";

/** The next step towards a newer version. */
export function UpdateActionButton({ onInstall }: { onInstall(): void }) {
  const { t } = useTranslation("desktop");
  const { state, action } = useDesktopUpdates();
  // Until the state has been read the fields are undefined, which leads to the check button,
  // disabled.
  const { status, canCheck, canDownload, canInstall } = state ?? {};
  const isChecking = status === "checking" || action === "check";
  const isDownloading = status === "downloading" || action === "download";
  const isBusy = isChecking || isDownloading || action === "install";
  useFocusAfterWork(isBusy);
  // A downloaded version that can't be installed keeps this button in sight but disabled, instead
  // of offering the download again.
  if (canInstall || status === "downloaded") {
    return (
      <Button variant="primary" disabled={!canInstall || isBusy} onClick={onInstall}>
        <Power />
        {t("restartAndInstall")}
      </Button>
    );
  }
  if (canDownload || status === "available" || status === "downloading") {
    return (
      <Button
        variant="primary"
        disabled={!canDownload || isBusy}
        isBusy={isDownloading}
        onClick={() => void runUpdateAction("download")}
      >
        {!isDownloading && <Download />}
        {t(isDownloading ? "downloadingUpdate" : "downloadUpdate")}
      </Button>
    );
  }
  return (
    <Button
      disabled={!canCheck || isBusy}
      isBusy={isChecking}
      onClick={() => void runUpdateAction("check")}
    >
      {!isChecking && <RefreshCw />}
      {t(isChecking ? "checkingUpdate" : "checkUpdate")}
    </Button>
  );
}
