/*
 * Tells the user why a new project has no application on the server, and offers to open the local
 * project or to try again. A retry asks the store to create the application: success hands the
 * resulting id to `onOpen`, failure replaces the shown reason and leaves the dialog open. While
 * the request runs, both Cancel and closing the dialog call `leaveServerWait`; otherwise closing
 * calls `onClose`.
 */
import { useState, type ReactNode } from "react";
import { useTranslation } from "react-i18next";
import type { LocalProjectSummary } from "../../../host/local-projects/types.ts";
import { Button } from "../../kit/controls/index.ts";
import { Alert } from "../../kit/states/index.ts";
import { isApiSuccess } from "../../server/index.ts";
import { createServerApplication, leaveServerWait, useDesktopStore } from "../../store/index.ts";
import { ModalShell } from "../dialog-frame/index.ts";

interface MissingCloudAppDialogProps {
  icon: ReactNode;
  title: string;
  heading: string;
  /** Why there is none. */
  reason: string;
  /** Stays on this machine, whatever happens here. */
  project: LocalProjectSummary;
  /**
   * Called when the dialog is closed while no retry is running.
   */
  onClose(): void;
  /**
   * Gets the current local id when the user opens the project as it is, or the id in the server's
   * answer after a retry.
   */
  onOpen(projectId: string): void;
}

/** A new project has got no side on the server: the user opens it as it is, or tries again. */
export function MissingCloudAppDialog(props: MissingCloudAppDialogProps) {
  const { project, onClose, onOpen } = props;
  const { t } = useTranslation("desktop");
  // The prop gives just the first reason. Each retry clears it and, on failure, puts in the newest
  // one.
  const [reason, setReason] = useState(props.reason);
  const [isBusy, setIsBusy] = useState(false);
  // An attempt that failed late has given it another id.
  const projectId = useDesktopStore(
    ({ localProjects }) =>
      localProjects.find(({ folderPath }) => folderPath === project.folderPath)?.id ?? project.id,
  );

  // Runs on submit, since the main button is of the type "submit". The old reason goes first, so
  // it isn't shown as the result of the new attempt.
  async function retry(): Promise<void> {
    setReason("");
    setIsBusy(true);
    const answer = await createServerApplication(projectId);
    setIsBusy(false);
    // A successful answer without data counts as a failure too, because there is no id to open.
    if (isApiSuccess(answer) && answer.data) onOpen(answer.data.id);
    else setReason(answer.errMessage);
  }

  return (
    <ModalShell
      icon={props.icon}
      title={props.title}
      isBusy={isBusy}
      canLeave
      onClose={isBusy ? leaveServerWait : onClose}
      onSubmit={() => void retry()}
      footer={
        <>
          {isBusy ? (
            <Button key="cancel" onClick={leaveServerWait}>
              {t("cancel")}
            </Button>
          ) : (
            <Button key="open" variant="ghost" onClick={() => onOpen(projectId)}>
              {t("openLocalProject")}
            </Button>
          )}
          <Button variant="primary" type="submit" isBusy={isBusy}>
            {t(isBusy ? "retrying" : "retryCreateCloudApp")}
          </Button>
        </>
      }
    >
      <Alert tone="warning" role="alert" title={props.heading} message={reason} />
    </ModalShell>
  );
}
