/*
 * Takes the user from a pasted link to an opened project within one dialog. useInvitation holds
 * the link, the invitation found, the outcome and the error; this component picks the main button
 * from them: check, then accept, then open. Submitting the form runs the check, while accepting
 * and opening hang on their own buttons.
 */
import { Link2, UserRound } from "lucide-react";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { Button, Field, Input } from "../../kit/controls/index.ts";
import { ModalShell } from "../dialog-frame/index.ts";
import { getProjectInvitationAvailability } from "./invitation-texts.ts";
import { InvitationDetails } from "./invitation-details.tsx";
import { leaveInvitation, useInvitation } from "./use-invitation.ts";

export interface ProjectInvitationDialogProps {
  /** False while something else stands in its place, after which it goes on as it was. */
  open: boolean;
  onClose(): void;
  onRequestLogin(): void;
  /** Answers whether the list of projects was read again. */
  onAccepted(): Promise<boolean>;
  onOpenProject(projectId: string): void;
}

export function ProjectInvitationDialog(props: ProjectInvitationDialogProps) {
  const { open, onOpenProject } = props;
  const { t } = useTranslation("desktop");
  const input = useRef<HTMLInputElement>(null);
  const { link, found, joined, error, isSignedIn, isChecking, isAccepting, ...actions } =
    useInvitation(props);
  // This comes after the hooks, so the link and the invitation found outlive a time with open set
  // to false.
  if (!open) return undefined;

  const isBusy = isChecking || isAccepting;
  // Computed anew on each render: an invitation that expires after its lookup loses the accept
  // button at the next render.
  const isReady = found && getProjectInvitationAvailability(found.invitation) === "ready";
  // An empty project id falls back to the workflowId of the invitation.
  const projectId = found && (found.project.id || found.invitation.workflowId);

  function onClose(): void {
    // Leaves the running request first, so that closing doesn't keep waiting for the server.
    if (isBusy) leaveInvitation();
    props.onClose();
  }

  // The order of the cases matters: joined is asked before isReady, so an accepted invitation
  // can't be offered for acceptance again.
  function renderMainButton() {
    if (joined?.isListed && projectId) {
      return (
        <Button
          variant="primary"
          onClick={() => {
            // Closes the dialog before the project is opened.
            onClose();
            onOpenProject(projectId);
          }}
        >
          {t("inviteOpenCloudProject")}
        </Button>
      );
    }
    // Joined, but the list wasn't read again: there is nothing to open from here, and only the
    // close button remains.
    if (joined) return undefined;
    if (isReady) {
      const idleText = isSignedIn ? "inviteAcceptAndJoin" : "inviteLoginToAccept";
      return (
        <Button
          variant="primary"
          disabled={isBusy}
          isBusy={isAccepting}
          onClick={() => void actions.accept(found)}
        >
          {!isSignedIn && <UserRound />}
          {t(isAccepting ? "inviteAccepting" : idleText)}
        </Button>
      );
    }
    // Also shown for an invitation that was found but is used, revoked or expired, so another link
    // can be checked. It has no onClick, as it submits the form.
    return (
      <Button
        variant="primary"
        type="submit"
        disabled={isBusy || link.trim() === ""}
        isBusy={isChecking}
      >
        {t(isChecking ? "inviteChecking" : "inviteCheckInvitation")}
      </Button>
    );
  }

  return (
    <ModalShell
      icon={<Link2 />}
      title={t("inviteJoinProjectTitle")}
      description={t("inviteJoinProjectDescription")}
      isBusy={isBusy}
      canLeave
      initialFocusRef={input}
      onClose={onClose}
      onSubmit={() => void actions.check()}
      footer={
        <>
          <Button onClick={onClose}>{t(joined ? "close" : "cancel")}</Button>
          {renderMainButton()}
        </>
      }
    >
      <Field label={t("inviteLinkLabel")} note={t("inviteLinkDescription")} issue={error}>
        <Input
          ref={input}
          type="url"
          autoComplete="off"
          spellCheck={false}
          placeholder="https://orvanta.example/invite/…"
          value={link}
          disabled={isBusy || joined !== undefined}
          onChange={(event) => actions.changeLink(event.target.value)}
        />
      </Field>
      {found && <InvitationDetails {...found} joined={joined} />}
    </ModalShell>
  );
}
