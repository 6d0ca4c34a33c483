/*
 * Shows one step of an update at a time, chosen by UpdateSlot from the reported state and the
 * action under way. Checking and downloading show progress; an available or downloaded version
 * shows a button for the next step; a failed check can be repeated. The buttons start their work
 * through runUpdateAction and keep no state themselves, so what follows appears when the update
 * state passed in changes.
 */
import { translateOrvantaI18nDescriptor } from "@orvanta/shared/i18n";
import { Download, Power, RefreshCw } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { requestDesktopConfirm } from "../../kit/question/index.ts";
import { Ring } from "../../kit/states/index.ts";
import { joinClassNames } from "../../kit/theme/index.ts";
import { normalizeReleaseVersion } from "../../model/releases/index.ts";
import { runUpdateAction, type DesktopUpdates } from "../../store/index.ts";
import styles from "./status-bar.module.css";

/** The next step towards a newer version; nothing while there is none. */
export function UpdateSlot(update: DesktopUpdates) {
  const { t } = useTranslation("desktop");
  const { state, action } = update;
  // Running work is tested before the offers, so that a recheck shows as progress even while the
  // state still says "error" from the last attempt.
  if (state?.status === "checking" || action === "check") {
    return <Progress>{t("checkingForUpdates")}</Progress>;
  }
  if (state?.status === "downloading" || action === "download") {
    // A missing percentage counts as 0, and 0.4 rounds to 0 too: both show the text without a
    // number. From 0.5 on it reads 1%.
    const progress = Math.round(state?.downloadProgress?.percent ?? 0);
    const isMeasured = progress > 0;
    return (
      <Progress>
        {isMeasured ? t("downloadingUpdateWithProgress", { progress }) : t("downloadingUpdate")}
      </Progress>
    );
  }
  // An offer needs a version to name; a state without one shows nothing here.
  const version = state?.availableVersion;
  if (state?.status === "available" && version) {
    return <DownloadButton {...update} version={version} />;
  }
  if (state?.status === "downloaded" && version) {
    return <InstallButton {...update} version={version} />;
  }
  // A false or undefined result renders nothing, so an error that can't be checked again leaves
  // the slot empty.
  return state?.status === "error" && state.canCheck && <RecheckButton {...update} />;
}

/**
 * UpdateSlot has already found the version to be present, so the buttons needn't test for it.
 */
interface OfferProps extends DesktopUpdates {
  version: string;
}

function DownloadButton({ state, version }: OfferProps) {
  const { t } = useTranslation("desktop");
  // When the download isn't possible the button stays, disabled, and still tells that a new
  // version exists.
  const canDownload = !!state?.canDownload;
  return (
    <OfferButton
      title={canDownload ? t("downloadAndUpdateTo", { version }) : t("updateDownloadUnavailable")}
      aria-label={t(canDownload ? "quickUpdateTo" : "newVersionAvailable", { version })}
      disabled={!canDownload}
      onClick={() => void runUpdateAction("download")}
    >
      <Download />
      {canDownload
        ? t("quickUpdateVersion", { version: normalizeReleaseVersion(version) })
        : t("newVersion")}
    </OfferButton>
  );
}

function InstallButton({ state, action, version }: OfferProps) {
  const { t } = useTranslation("desktop");
  const canInstall = !!state?.canInstall;
  // UpdateSlot doesn't turn this action into progress as it does for checking and downloading, so
  // the button shows it itself and is disabled to prevent a second press.
  const isInstalling = action === "install";

  async function install() {
    // Installing restarts the application, so nothing is started until the question is answered. A
    // refusal changes nothing, and the offer stays.
    const isConfirmed = await requestDesktopConfirm({
      tone: "warning",
      title: t("restartAndInstallUpdate"),
      description: t("installUpdateDescription", { version }),
      details: [
        t("currentVersionDetail", { version: state?.currentVersion }),
        t("updateVersionDetail", { version }),
      ],
      confirmLabel: t("restartAndInstall"),
      cancelLabel: t("installLater"),
    });
    if (isConfirmed) await runUpdateAction("install");
  }

  return (
    <OfferButton
      title={
        canInstall ? t("restartAndInstallVersion", { version }) : t("updateInstallUnavailable")
      }
      aria-label={t(canInstall ? "restartAndInstallVersion" : "versionDownloaded", { version })}
      disabled={!canInstall || isInstalling}
      onClick={() => void install()}
    >
      {isInstalling ? <Ring /> : <Power />}
      {isInstalling
        ? t("restarting")
        : t("installVersion", { version: normalizeReleaseVersion(version) })}
    </OfferButton>
  );
}

function RecheckButton({ state }: DesktopUpdates) {
  const { t } = useTranslation("desktop");
  // The button's text is always the same; the reason for the failure is in its title, where an
  // empty one gives way to the general hint.
  const error = translateOrvantaI18nDescriptor(state?.errorI18n, state?.error ?? "");
  return (
    <button
      type="button"
      className={styles.update}
      title={error || t("recheckForUpdates")}
      aria-label={t("recheckDesktopUpdates")}
      onClick={() => void runUpdateAction("check")}
    >
      <RefreshCw />
      {t("recheck")}
    </button>
  );
}

function OfferButton(props: ComponentProps<"button">) {
  // The class name comes after the spread props, so one passed by a caller is replaced, while a
  // passed type would win over "button".
  return (
    <button type="button" {...props} className={joinClassNames(styles.update, styles.offer)} />
  );
}

function Progress({ children }: { children: ReactNode }) {
  return (
    <span className={styles.update} role="status">
      <Ring />
      {children}
    </span>
  );
}
