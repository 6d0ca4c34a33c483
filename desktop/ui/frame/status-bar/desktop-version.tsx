import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import styles from "./status-bar.module.css";

/** The versions of the application and of the package that workflows are written against. */
export function DesktopVersion({ onOpenSettings }: { onOpenSettings?(): void }) {
  const { t } = useTranslation("desktop");
  const [current, setCurrent] = useState("");
  useEffect(() => {
    window.orvantaDesktop.getDesktopVersion().then(setCurrent, () => {
      // The name alone stands there then.
    });
  }, []);
  const version = current && (current.startsWith("v") ? current : `v${current}`);
  const label = version ? t("desktopProductWithVersion", { version }) : t("desktopProduct");
  return (
    <div className={styles.versions} role="group" aria-label={t("versionInformation")}>
      <button
        type="button"
        title={t("openDesktopUpdateSettings")}
        aria-label={t("openDesktopUpdateSettingsAria", { version: label })}
        disabled={!onOpenSettings}
        onClick={onOpenSettings}
      >
        {label}
      </button>
      <span aria-hidden>·</span>
      <span>{t("coreVersionLabel", { version: __CORE_VERSION__ })}</span>
    </div>
  );
}
