/*
 * Shows the signed-in account as one large button, with picture, name, address and id, and reports
 * a press to its parent. It holds no state, and an empty display name is replaced by a notice.
 */
import type { WorkflowAuthUser } from "@orvanta/shared/auth-config";
import { PencilLine } from "lucide-react";
import { useId } from "react";
import { useTranslation } from "react-i18next";
import { UserAvatar } from "../../kit/identity/index.ts";
import styles from "./account-button.module.css";

interface AccountButtonProps {
  user: WorkflowAuthUser;
  onClick(): void;
}

/** Who is signed in; leads to where they change what they are called. */
export function AccountButton({ user, onClick }: AccountButtonProps) {
  const { t } = useTranslation("desktop");
  // The button's aria-label hides its content from screen readers as a name, so the identity is
  // attached as its description. useId keeps that link unique on the page.
  const identityId = useId();
  const { userId, email } = user;
  return (
    <button
      type="button"
      className={styles.account}
      aria-label={t("editAccountProfile")}
      aria-describedby={identityId}
      onClick={onClick}
    >
      <UserAvatar user={user} size="lg" />
      <span id={identityId} className={styles.identity}>
        <strong>{user.displayName || t("displayNameNotSet")}</strong>
        <span>{email}</span>
        <small title={`${t("accountId")}: ${userId}`}>
          {t("accountId")} <code>{userId}</code>
        </small>
      </span>
      <span className={styles.hint}>
        <PencilLine />
        {t("editAccountProfile")}
      </span>
    </button>
  );
}
