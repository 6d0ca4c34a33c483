/*
 * Turns the three states of useConnection into a footer: empty while loading, an alert with the
 * message after a failure, and otherwise the place of work beside the version.
 */
import { useTranslation } from "react-i18next";
import styles from "./connection-status.module.css";
import { useConnection } from "./use-connection.ts";

/** The line at the foot of the window: where the application works, and its version. */
export function ConnectionStatus() {
  const { t } = useTranslation("desktop");
  const view = useConnection();
  if (view.status === "loading") return <footer className={styles.bar} />;
  if (view.status === "failed") {
    return (
      <footer className={styles.bar} role="alert">
        {view.message}
      </footer>
    );
  }
  const { mode, serverUrl, desktopVersion } = view.connection;
  // In local mode a server address is ignored even if there is one; otherwise an empty address
  // gives way to the text for no connection.
  const place = mode === "local" ? t("localMode") : serverUrl || t("serverNotConnected");
  return (
    <footer className={styles.bar} aria-label={t("desktopStatus")}>
      <span>{place}</span>
      <span>{t("desktopProductWithVersion", { version: desktopVersion })}</span>
    </footer>
  );
}
