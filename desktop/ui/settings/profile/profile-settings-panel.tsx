/*
 * Draws the account part of the settings from two sources: the connection and user in the store,
 * and the summary, busy flag and callbacks handed in by the parent. Being signed in brings the
 * account button, the sign-out row and the cloud counts of the project overview; otherwise a row
 * with the sign-in button takes the first place. Signing in and out is only requested through the
 * callbacks, while the profile dialog is opened and closed by state kept here.
 */
import { LogIn, LogOut } from "lucide-react";
import { useState } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import { PanelSection } from "../../kit/sheets/index.ts";
import { Alert } from "../../kit/states/index.ts";
import {
  isAuthenticatedConnection,
  type ConnectionStatusSummary,
} from "../../model/connection/index.ts";
import { useDesktopStore, useSignedInUser } from "../../store/index.ts";
import { SettingRow, SettingRows } from "../setting-rows.tsx";
import { AccountButton } from "./account-button.tsx";
import { ProfileDialog } from "./profile-dialog.tsx";
import { ProjectOverview } from "./project-overview.tsx";

export interface ProfileSettingsPanelProps {
  /**
   * While this is "logout", both the sign-in and the sign-out button are disabled, and the latter
   * shows that it is working.
   */
  busy: false | "logout";
  summary: ConnectionStatusSummary;
  /**
   * Drawn under the account button, so it appears only in the signed-in branch.
   */
  error?: string;
  onRequestLogin(): void;
  /** Absent while nobody is signed in. */
  onRequestLogout?(): void;
}

/** Whose account the application works with, the way in and out, and what the account has. */
export function ProfileSettingsPanel(props: ProfileSettingsPanelProps) {
  const { busy, summary, error, onRequestLogin, onRequestLogout } = props;
  const { t } = useTranslation("desktop");
  const user = useSignedInUser();
  const isAuthenticated = useDesktopStore((state) => isAuthenticatedConnection(state.connection));
  // Both must hold: the connection in the store is authenticated, and the summary has reached
  // "ready". An authenticated connection with a summary of "missing-server" still gets the sign-in
  // row and no way to sign out.
  const isSignedIn = isAuthenticated && summary.state === "ready";
  const isServerMissing = summary.state === "missing-server";
  // The reset below happens during rendering, so React renders again at once with the new value.
  // Its condition is false by then, which keeps it from looping.
  const [isEditing, setIsEditing] = useState(false);
  // Whoever signs in next has not asked for it.
  if (isEditing && !user) setIsEditing(false);
  return (
    <>
      <PanelSection
        title={t("personalInfo")}
        isTitleRepeated
        description={t("personalInfoDescription")}
      >
        {isSignedIn && user ? (
          <>
            <AccountButton user={user} onClick={() => setIsEditing(true)} />
            {error && <Alert message={error} />}
          </>
        ) : (
          <>
            <SettingRows>
              <SettingRow title={t("notSignedInAccount")} description={summary.detail}>
                <Button
                  variant="primary"
                  disabled={busy !== false || isServerMissing}
                  onClick={onRequestLogin}
                >
                  <LogIn />
                  {t("signIn")}
                </Button>
              </SettingRow>
            </SettingRows>
            {isServerMissing && <Alert tone="info" message={t("serverAddressMissing")} />}
          </>
        )}
      </PanelSection>
      <ProjectOverview isSignedIn={isSignedIn} />
      {isSignedIn && onRequestLogout && (
        <SettingRows>
          <SettingRow
            title={t("signOutThisDevice")}
            description={t("signOutThisDeviceDescription")}
          >
            <Button disabled={busy !== false} isBusy={busy === "logout"} onClick={onRequestLogout}>
              <LogOut />
              {t("logoutAccount")}
            </Button>
          </SettingRow>
        </SettingRows>
      )}
      {isEditing && user && <ProfileDialog user={user} onClose={() => setIsEditing(false)} />}
    </>
  );
}
