import { BadgeCheck, UserRound } from "lucide-react";
import { useTranslation } from "react-i18next";
import { TwoLines } from "../lists/index.ts";
import { joinClassNames } from "../theme/index.ts";
import { getAvatarFallbackText, type Identity } from "./avatar-text.ts";
import styles from "./user-badge.module.css";

export interface DesktopUserBadgeProps {
  /** Whoever is signed in. */
  user: (Identity & { avatarUrl?: string | null }) | null | undefined;
  /** Stands where nobody has a name. */
  nameless?: string;
  /** Stands where there is no e-mail address. */
  note?: string;
  size?: "default" | "compact";
  className?: string;
}

export function DesktopUserBadge(props: DesktopUserBadgeProps) {
  const { user, size = "default", className } = props;
  const { t } = useTranslation("desktop");
  const { nameless = t("notSignedInAccount"), note = t("notSignedIn") } = props;
  return (
    <div data-size={size} className={joinClassNames(styles.badge, className)}>
      <span className={styles.avatar}>
        {user?.avatarUrl ? (
          <img
            src={user.avatarUrl}
            alt={t("userAvatarAlt", { name: user.displayName || user.email })}
          />
        ) : user ? (
          getAvatarFallbackText(user)
        ) : (
          <UserRound />
        )}
        {user && <BadgeCheck className={styles.verified} />}
      </span>
      <TwoLines title={user?.displayName || nameless}>{user?.email || note}</TwoLines>
    </div>
  );
}
