/*
 * Renders a looked-up invitation: project name, role and status badge, then one line below them.
 * That line is the outcome of joining if it was accepted here, the expiry time if it can still be
 * accepted, or else the reason why it can't.
 */
import { useTranslation } from "react-i18next";
import { Alert, Badge } from "../../kit/states/index.ts";
import type { ProjectInvitation } from "../../server/index.ts";
import styles from "./invitation-details.module.css";
import {
  formatInvitationExpiry,
  getProjectInvitationAvailability,
  ROLE_LABELS,
  STATUS_BADGES,
  UNAVAILABLE_REASONS,
} from "./invitation-texts.ts";

interface InvitationDetailsProps {
  invitation: ProjectInvitation;
  project: { name: string };
  /**
   * Absent until the invitation is accepted in this dialog. With isListed false the user has
   * joined, but the list of projects wasn't read again, hence a warning.
   */
  joined?: { isListed: boolean };
}

/** Which project an invitation opens, as what, and until when. */
export function InvitationDetails({ invitation, project, joined }: InvitationDetailsProps) {
  const { t } = useTranslation("desktop");
  // Having joined here overrides what the invitation's own dates would say.
  const availability = joined ? "accepted" : getProjectInvitationAvailability(invitation);
  const { label, variant } = STATUS_BADGES[availability];
  // A role without an entry gives undefined, and its label is left out.
  const role = ROLE_LABELS[invitation.role];
  return (
    <section className={styles.details} aria-label={t("inviteInfoLabel")}>
      <div className={styles.project}>
        <strong title={project.name}>{project.name}</strong>
        {role && <span>{t(role)}</span>}
        <Badge variant={variant}>{t(label)}</Badge>
      </div>
      {joined ? (
        <Alert
          tone={joined.isListed ? "success" : "warning"}
          message={t(
            joined.isListed ? "inviteAcceptedListRefreshed" : "inviteAcceptedListRefreshFailed",
          )}
        />
      ) : availability === "ready" ? (
        <p>{t("inviteExpiresAt", { date: formatInvitationExpiry(invitation) })}</p>
      ) : (
        <Alert message={t(UNAVAILABLE_REASONS[availability])} />
      )}
    </section>
  );
}
