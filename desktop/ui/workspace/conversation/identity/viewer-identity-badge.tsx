import { Hash, Mail, Target, UserRound } from "lucide-react";
import { useTranslation } from "react-i18next";
import { getAvatarFallbackText } from "../../../kit/identity/index.ts";
import { readIdentityText, type ConversationViewerIdentity } from "./identities.ts";
import { IdentityBadge } from "./identity-badge.tsx";
import styles from "./identity.module.css";

/** Whoever has sent the message. An id alone is nobody that one could name. */
export function ViewerIdentityBadge({ identity = {} }: { identity?: ConversationViewerIdentity }) {
  const { t } = useTranslation("common");
  const { email, userId, avatarUrl } = identity;
  const name = identity.displayName?.trim() || t("notLoggedIn");
  const isSignedIn = [identity.displayName, email, avatarUrl].some((text) => text?.trim());
  return (
    <IdentityBadge
      align="end"
      tooltip={t("userIntroTitle", { name: email?.trim() || name })}
      label={t("openUserIntro", { name })}
      eyebrow={t("userIntro")}
      title={name}
      subtitle={t(isSignedIn ? "conversationParticipant" : "anonymousAccess")}
      avatar={
        <span className={styles.avatar} data-state={isSignedIn ? "signed-in" : "anonymous"}>
          {avatarUrl ? (
            <img
              src={avatarUrl}
              alt={t("userAvatarAlt", { name })}
              loading="lazy"
              referrerPolicy="no-referrer"
            />
          ) : isSignedIn ? (
            getAvatarFallbackText(identity)
          ) : (
            <UserRound />
          )}
        </span>
      }
      readFacts={() => [
        { icon: UserRound, label: t("userName"), value: name },
        { icon: Mail, label: t("email"), value: readIdentityText(email) },
        { icon: Hash, label: t("userId"), value: readIdentityText(userId) },
        {
          icon: Target,
          label: t("displaySource"),
          value: t(isSignedIn ? "currentMessageExecutingUser" : "notLoggedInOrAnonymous"),
        },
      ]}
    />
  );
}
