/*
 * Draws the update section from the update state in the store. Until that state exists there is
 * only the title and, where reading failed, an alert. Afterwards the helpers from the texts module
 * derive status, message and warnings from it, and the child parts receive the same state. The
 * action button's install callback merely opens the dialog that asks first; the dialog starts the
 * installation.
 */
import { Package } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import type { DesktopUpdateState } from "../../../host/bridge/index.ts";
import { Disclosure, Facts, PanelSection } from "../../kit/sheets/index.ts";
import { Alert, Badge, ProgressBar } from "../../kit/states/index.ts";
import { useDesktopUpdates } from "../../store/index.ts";
import { formatBytes } from "../format-bytes.ts";
import { SettingRow, SettingRows } from "../setting-rows.tsx";
import styles from "./desktop-update-panel.module.css";
import { InstallUpdateDialog } from "./install-update-dialog.tsx";
import { ReleaseChannelRow } from "./release-channel-row.tsx";
import {
  describeBlockedInstall,
  describeUpdate,
  formatDesktopVersionLabel,
  formatReleaseChannelLabel,
  readUpdateProgress,
  UPDATE_STATUSES,
} from "./texts.ts";
import { UpdateActionButton } from "./update-action-button.tsx";
import { VersionRecords } from "./version-records.tsx";

/** Which version runs, whether there is a newer one, and the way to it. */
export function DesktopUpdatePanel() {
  const { t } = useTranslation("desktop");
  // A failure can come with or without a state. Without one it is shown by itself; with one it
  // goes into describeUpdate, which settles the status and the error to show.
  const { state, failure } = useDesktopUpdates();
  // Stands before the early return, because React needs the same hooks in the same order on each
  // render.
  const [isInstalling, setIsInstalling] = useState(false);
  if (!state) {
    return (
      <PanelSection title={t("desktopUpdate")}>
        {failure && <Alert title={t("readUpdateStateFailed")} message={failure.detail} />}
      </PanelSection>
    );
  }
  const { status, message, error } = describeUpdate(state, failure);
  // The badge and the progress row both follow the described status rather than the raw one in the
  // state, so they agree with the message beside them.
  const { label, variant } = UPDATE_STATUSES[status];
  // Worked out apart from the error, so the warning and the error alert can be shown together.
  const blocked = describeBlockedInstall(state);
  // An available version takes over the title of the row. The running version stays readable in
  // the description of the section.
  const { availableVersion, currentVersion } = state;
  return (
    <PanelSection
      title={t("desktopUpdate")}
      description={t("desktopVersionLine", { version: formatDesktopVersionLabel(currentVersion) })}
      actions={<Badge variant={variant}>{t(label)}</Badge>}
    >
      <SettingRows>
        <ReleaseChannelRow />
        <SettingRow
          icon={<Package />}
          title={
            availableVersion
              ? t("availableVersionLabel", { version: formatDesktopVersionLabel(availableVersion) })
              : t("currentVersionLabel", { version: formatDesktopVersionLabel(currentVersion) })
          }
          description={message}
        >
          <UpdateActionButton onInstall={() => setIsInstalling(true)} />
        </SettingRow>
        {status === "downloading" && <DownloadProgress state={state} />}
      </SettingRows>
      {error && <Alert message={error} />}
      {blocked && <Alert tone="warning" message={blocked} />}
      <VersionRecords state={state} />
      <TechnicalDetails state={state} />
      {isInstalling && <InstallUpdateDialog state={state} onClose={() => setIsInstalling(false)} />}
    </PanelSection>
  );
}

/**
 * Rendered only while the status is "downloading". The percentage comes from readUpdateProgress
 * and the amounts from the raw record: 1536 of 3072 bytes at 49.5 percent reads as 50% and 1.5 KB
 * / 3.0 KB.
 */
function DownloadProgress({ state }: { state: DesktopUpdateState }) {
  const { t } = useTranslation("desktop");
  const progress = readUpdateProgress(state);
  // There may be no progress record yet. The empty object then leaves both amounts undefined, and
  // formatBytes receives them like that.
  const { transferred, total } = state.downloadProgress ?? {};
  const label = t("updateDownloadProgressAria", { progress });
  return (
    <div role="status" aria-label={label} className={styles.progress}>
      <ProgressBar aria-label={label} value={progress} />
      <span>{progress}%</span>
      <span>{`${formatBytes(transferred)} / ${formatBytes(total)}`}</span>
    </div>
  );
}

/**
 * Keeps the channel, the source and the platform in a part that can be unfolded. An empty source
 * shows a dash; otherwise its tooltip repeats the address.
 */
function TechnicalDetails({ state }: { state: DesktopUpdateState }) {
  const { t } = useTranslation("desktop");
  const { channel, feedUrl, platform } = state;
  return (
    <Disclosure title={t("technicalDetails")}>
      <Facts className={styles.details}>
        <dt>{t("updateChannel")}</dt>
        <dd>{formatReleaseChannelLabel(channel)}</dd>
        <dt>{t("updateSource")}</dt>
        <dd title={feedUrl}>{feedUrl || "—"}</dd>
        <dt>{t("platform")}</dt>
        <dd>{platform}</dd>
      </Facts>
    </Disclosure>
  );
}
