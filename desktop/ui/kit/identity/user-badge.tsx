import { BadgeCheck } from "lucide-react";
import { useTranslation } from "react-i18next";
import { TwoLines } from "../lists/index.ts";
import { joinClassNames } from "../theme/index.ts";
import { UserAvatar, type PicturedIdentity } from "./user-avatar.tsx";
import styles from "./user-badge.module.css";

export interface DesktopUserBadgeProps {
  /** Whoever is signed in. A tick marks them unless nobody confirms it at the moment. */
  user: (PicturedIdentity & { isConfirmed?: boolean }) | null | undefined;
  /** Stands where nobody has a name. */
  nameless?: string;
  /** Stands where there is no e-mail address. */
  note?: string;
  /** Of the line below the name. */
  detailId?: string;
  size?: "default" | "compact";
  className?: string;
}

export function DesktopUserBadge(props: DesktopUserBadgeProps) {
  const { user, detailId, size = "default", className } = props;
  const { t } = useTranslation("desktop");
  const { nameless = t("notSignedInAccount"), note = t("notSignedIn") } = props;
  return (
    <div data-size={size} className={joinClassNames(styles.badge, className)}>
      <UserAvatar user={user} size={size === "compact" ? "sm" : "md"}>
        {user && user.isConfirmed !== false && <BadgeCheck className={styles.verified} />}
      </UserAvatar>
      <TwoLines title={user?.displayName || nameless} detailId={detailId}>
        {user?.email || note}
      </TwoLines>
    </div>
  );
}
