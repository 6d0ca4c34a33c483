/*
 * Puts the update slot beside two versions: the application's, a button that leads to the
 * settings, and the core package's, a link to its release notes where an address can be built. The
 * update state is read once and serves both the slot and the button.
 */
import { useTranslation } from "react-i18next";
import {
  buildOrvantaCoreReleaseDocsUrl,
  normalizeReleaseVersion,
} from "../../model/releases/index.ts";
import { useDesktopUpdates } from "../../store/index.ts";
import styles from "./status-bar.module.css";
import { UpdateSlot } from "./update-slot.tsx";

/**
 * The versions of the application and of the package that workflows are written against, and the way to a
 * newer one.
 */
export function StatusBarDesktopVersion({ onOpenSettings }: { onOpenSettings(): void }) {
  const { t } = useTranslation("desktop");
  const update = useDesktopUpdates();
  const current = update.state?.currentVersion;
  // Both "1.2.0" and "v1.2.0" become "v1.2.0". While the version is unknown this text means
  // nothing, which is why the label tests current and not version.
  const version = current?.startsWith("v") ? current : `v${current}`;
  const label = current ? t("desktopProductWithVersion", { version }) : t("desktopProduct");
  return (
    <>
      <UpdateSlot {...update} />
      <div className={styles.versions} role="group" aria-label={t("versionInformation")}>
        <button
          type="button"
          title={update.failure?.detail || t("openDesktopUpdateSettings")}
          aria-label={t("openDesktopUpdateSettingsAria", { version: label })}
          onClick={onOpenSettings}
        >
          {label}
        </button>
        <span aria-hidden>·</span>
        <CoreVersion />
      </div>
    </>
  );
}

/** Leads to what is new in it, where there is a documentation. */
function CoreVersion() {
  const { t, i18n } = useTranslation("desktop");
  const version = normalizeReleaseVersion(__CORE_VERSION__);
  const label = t("coreVersionLabel", { version });
  // The address depends on the language as well as the version. Without one the label stays plain
  // text, so no link leads nowhere.
  const address = buildOrvantaCoreReleaseDocsUrl(version, i18n.language);
  if (!address) return <span>{label}</span>;
  return (
    <a
      href={address}
      target="_blank"
      rel="noopener noreferrer"
      title={t("viewCoreReleaseNotes", { version })}
      aria-label={t("viewCoreReleaseNotesAria", { version })}
    >
      {label}
    </a>
  );
}
