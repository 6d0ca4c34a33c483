/*
 * Draws the foot of the home page: an account button with the user's badge, and beside it a button
 * that leads to the settings whether or not anyone is signed in. The connection decides where the
 * account button leads, while the signed-in user supplies its name and badge.
 */
import { Settings } from "lucide-react";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { DesktopIconButton } from "../kit/controls/index.ts";
import { DesktopUserBadge } from "../kit/identity/index.ts";
import { DesktopMenuButton } from "../kit/lists/index.ts";
import { isAuthenticatedConnection, summarizeConnectionStatus } from "../model/connection/index.ts";
import { useDesktopStore, useSignedInUser } from "../store/index.ts";
import styles from "./home-page.module.css";

interface AccountCardProps {
  onOpenSettings: () => void;
  onOpenLogin: () => void;
}

/** Who is signed in at the server; leads to their account, or to the sign-in. */
export function AccountCard({ onOpenSettings, onOpenLogin }: AccountCardProps) {
  const { t } = useTranslation("desktop");
  // Links the button to the detail text inside the badge, so that a screen reader reads it as the
  // button's description.
  const detailId = useId();
  const connection = useDesktopStore((state) => state.connection);
  const user = useSignedInUser();
  // The badge gets a note only if there is a user: a request to sign in again when the state is an
  // error, otherwise this label.
  const { state, badgeLabel } = summarizeConnectionStatus(connection);
  // A name of nothing but blanks is trimmed to an empty one and counts as missing, so the title
  // falls back to the sign-in text.
  const name = user?.displayName?.trim();
  const title = name ? t("currentAccountWithName", { name }) : t("loginAccount");
  return (
    <footer className={styles.account}>
      <DesktopMenuButton
        title={title}
        aria-label={title}
        aria-describedby={detailId}
        onClick={isAuthenticatedConnection(connection) ? onOpenSettings : onOpenLogin}
      >
        <DesktopUserBadge
          user={user}
          detailId={detailId}
          nameless={t("loginAccount")}
          note={user && (state === "error" ? t("relogin") : badgeLabel)}
        />
      </DesktopMenuButton>
      <DesktopIconButton title={t("settings")} onClick={onOpenSettings}>
        <Settings />
      </DesktopIconButton>
    </footer>
  );
}
