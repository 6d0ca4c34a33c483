/*
 * Draws one button from the connection in the store. The same check for a signed-in connection
 * picks its tooltip, its text and which of the two callbacks a click reaches.
 */
import { UserRound } from "lucide-react";
import { useTranslation } from "react-i18next";
import { Button } from "../kit/controls/index.ts";
import { isAuthenticatedConnection } from "../model/connection/index.ts";
import { useDesktopStore } from "../store/index.ts";

interface AccountButtonProps {
  onOpenSettings: () => void;
  onOpenLogin: () => void;
}

/** Who is signed in at the server; leads to their account, or to the sign-in. */
export function AccountButton({ onOpenSettings, onOpenLogin }: AccountButtonProps) {
  const { t } = useTranslation("desktop");
  const connection = useDesktopStore((state) => state.connection);
  const { displayName, email } = connection.user ?? {};
  const isSignedIn = isAuthenticatedConnection(connection);
  // An empty display name counts as none, so the email comes next and a general text last. Used
  // only while signed in.
  const name = displayName || email || t("currentAccount");
  return (
    <Button
      variant="ghost"
      title={isSignedIn ? t("currentAccountWithName", { name }) : t("loginAccount")}
      onClick={isSignedIn ? onOpenSettings : onOpenLogin}
    >
      <UserRound />
      {isSignedIn ? name : t("login")}
    </Button>
  );
}
