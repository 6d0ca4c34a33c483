import { BadgeCheck, UserRound } from "lucide-react";
import { useTranslation } from "react-i18next";
import { TwoLines } from "../lists/index.ts";
import { joinClassNames } from "../theme/index.ts";
import { getAvatarFallbackText, type Identity } from "./avatar-text.ts";
import styles from "./user-badge.module.css";

export interface DesktopUserBadgeProps {
  /** Whoever is signed in. */
  user: (Identity & { avatarUrl?: string | null }) | null | undefined;
  size?: "default" | "compact";
  className?: string;
}

export function DesktopUserBadge({ user, size = "default", className }: DesktopUserBadgeProps) {
  const { t } = useTranslation("desktop");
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
      <TwoLines title={user?.displayName || t("notSignedInAccount")}>
        {user?.email || t("notSignedIn")}
      </TwoLines>
    </div>
  );
}
