/*
 * Shows the account of the connection as one of two cards: the user with the connection's detail,
 * or an invitation to sign in. Which one it is follows from the summary that the parent passes
 * together with the connection in the store. The panel changes nothing itself: both buttons only
 * call back to the parent, which reports progress through the busy flag and failures through the
 * error.
 */
import { LogIn, LogOut } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { DesktopUserBadge } from "../../kit/identity/index.ts";
import { Card, PanelSection } from "../../kit/sheets/index.ts";
import { Alert } from "../../kit/states/index.ts";
import {
  isAuthenticatedConnection,
  type ConnectionStatusSummary,
} from "../../model/connection/index.ts";
import { useDesktopStore, useSignedInUser } from "../../store/index.ts";
import styles from "./profile-settings-panel.module.css";

export interface ProfileSettingsPanelProps {
  /**
   * Anything but false disables both buttons, but only "logout" marks the button for signing out
   * as busy.
   */
  busy: false | "logout";
  summary: ConnectionStatusSummary;
  /**
   * Shown between the cards whether somebody is signed in or not; an empty text shows nothing.
   */
  error?: string;
  onRequestLogin(): void;
  /** Absent while nobody is signed in. */
  onRequestLogout?(): void;
}

/** Whose account the application works with, and the way in and out. */
export function ProfileSettingsPanel(props: ProfileSettingsPanelProps) {
  const { busy, summary, error, onRequestLogin, onRequestLogout } = props;
  const { t } = useTranslation("desktop");
  const connection = useDesktopStore((state) => state.connection);
  const user = useSignedInUser();
  // Both must hold: a connection that is ready but not authenticated still gets the card for
  // signing in. The card for signing out needs this and the callback as well.
  const isSignedIn = summary.state === "ready" && isAuthenticatedConnection(connection);
  return (
    <PanelSection
      title={t("personalInfo")}
      isTitleRepeated
      description={t("personalInfoDescription")}
    >
      {isSignedIn ? (
        <Card className={styles.account}>
          <DesktopUserBadge user={user} />
          <small>{summary.detail}</small>
        </Card>
      ) : (
        <Card className={styles.account}>
          <div>
            <h4>{t("notSignedInAccount")}</h4>
            <p className={styles.description}>{summary.detail}</p>
          </div>
          <Button
            variant="primary"
            disabled={busy !== false || summary.state === "missing-server"}
            onClick={onRequestLogin}
          >
            <LogIn />
            {t("signIn")}
          </Button>
        </Card>
      )}
      {error && <Alert message={error} />}
      {isSignedIn && onRequestLogout && (
        <Card className={styles.account}>
          <div>
            <h4>{t("signOutThisDevice")}</h4>
            <p className={styles.description}>{t("signOutThisDeviceDescription")}</p>
          </div>
          <Button disabled={busy !== false} isBusy={busy === "logout"} onClick={onRequestLogout}>
            <LogOut />
            {t("logoutAccount")}
          </Button>
        </Card>
      )}
    </PanelSection>
  );
}
