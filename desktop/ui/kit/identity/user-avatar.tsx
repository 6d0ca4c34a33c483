/*
 * Draws the picture where the user has an address for one, the initials where there is none or it
 * is empty, and a general icon where there is no user. What is passed as children comes after
 * whichever it is. The picture's text names the e-mail address where the display name is empty.
 */
import { UserRound } from "lucide-react";
import type { ReactNode } from "react";
import { useTranslation } from "react-i18next";
import { getAvatarFallbackText, type Identity } from "./avatar-text.ts";
import styles from "./user-avatar.module.css";

export type PicturedIdentity = Identity & { avatarUrl?: string | null };

interface UserAvatarProps {
  user: PicturedIdentity | null | undefined;
  size?: "sm" | "md" | "lg";
  /** Marks that lie over it. */
  children?: ReactNode;
}

/** Somebody's picture, else their initials. */
export function UserAvatar({ user, size = "md", children }: UserAvatarProps) {
  const { t } = useTranslation("desktop");
  return (
    <span className={styles.avatar} data-size={size}>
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
      {children}
    </span>
  );
}
