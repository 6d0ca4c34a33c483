/*
 * Asks for confirmation before a project is removed, and shows what the removal touches. The host
 * is asked twice for schedules and a running workflow: when the dialog opens, to word the warnings
 * and the button, and again on the press, because things may have changed in between. The removal
 * itself goes through the store, whose current action also tells whether the dialog is busy. A
 * success closes the dialog; a failure leaves it open with the message.
 */
import { Trash2 } from "lucide-react";
import { useEffect, useState } from "react";
import { useTranslation } from "react-i18next";
import type { LocalProjectRemoval } from "../../../host/local-projects/types.ts";
import { Button } from "../../kit/controls/index.ts";
import { Facts } from "../../kit/sheets/index.ts";
import { Alert } from "../../kit/states/index.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { isApiSuccess } from "../../server/index.ts";
import { deleteProject, showError, useDesktopStore } from "../../store/index.ts";
import { ErrorText, InfoBlock, loadingForAction, ModalShell } from "../dialog-frame/index.ts";

interface DeleteProjectDialogProps {
  project: ProjectSummary;
  onClose(): void;
}

/** Takes a project off the list, and says what goes with it and what stays. */
export function DeleteProjectDialog({ project, onClose }: DeleteProjectDialogProps) {
  const { t } = useTranslation("desktop");
  const { id, name, local } = project;
  const [error, setError] = useState("");
  // Until the host has answered, the dialog reads as if there were no schedules and no run.
  const [removal, setRemoval] = useState(NOTHING);
  const { scheduleCount, isRunning } = removal;
  // Asked again when the id changes. If this fails, the error is shown and the last known state
  // stays.
  useEffect(() => {
    void window.orvantaDesktop.inspectLocalProjectRemoval(id).then(setRemoval).catch(showError);
  }, [id]);
  const isBusy = useDesktopStore(({ projectAction }) =>
    loadingForAction(projectAction, "local", id, "delete"),
  );

  async function remove(): Promise<void> {
    // A message from an earlier try must not stand beside the new one.
    setError("");
    // If the host can't tell, what the dialog already shows is used. Nothing then differs from it,
    // so the check below lets the removal go on.
    const now = await window.orvantaDesktop.inspectLocalProjectRemoval(id).catch(() => removal);
    // Set before the check, so that a stop comes with its reason: the run warning appears and the
    // button changes its label.
    setRemoval(now);
    // A run has begun since. Whoever wants to end it presses once more.
    if (now.isRunning && !isRunning) return;
    // Reached when no run is going, or when the user pressed while the dialog already showed one.
    // With isRunning false and now.isRunning true, the first press stops above; the second sees
    // true for both and gets here.
    const answer = await deleteProject({ sourceKind: "local", projectId: id });
    if (isApiSuccess(answer)) onClose();
    else setError(answer.errMessage);
  }

  return (
    <ModalShell
      icon={<Trash2 />}
      tone="danger"
      title={t("removeLocalProject")}
      description={t("removeLocalProjectDescription")}
      isBusy={isBusy}
      onClose={onClose}
      footer={
        <>
          <Button disabled={isBusy} onClick={onClose}>
            {t("cancel")}
          </Button>
          <Button variant="danger" isBusy={isBusy} onClick={() => void remove()}>
            {!isBusy && <Trash2 />}
            {t(isBusy ? "removing" : isRunning ? "cancelRunAndRemove" : "removeFromList")}
          </Button>
        </>
      }
    >
      <Alert
        tone="warning"
        message={t(scheduleCount > 0 ? "localDeleteTakesAlong" : "localDeleteDoesNotDeleteDisk")}
      />
      {isRunning && <Alert tone="warning" message={t("localDeleteCancelsRun")} />}
      <Facts>
        <InfoBlock label={t("projectId")} value={id} mono />
        <InfoBlock label={t("projectName")} value={name} />
        <InfoBlock label={t("localPath")} value={local?.folderPath ?? t("unknown")} mono />
        {scheduleCount > 0 && (
          <InfoBlock label={t("activitySchedulesLabel")} value={String(scheduleCount)} />
        )}
      </Facts>
      <ErrorText message={error} />
    </ModalShell>
  );
}

/**
 * Declared below the component, which reads it when it renders and not when the module loads.
 */
const NOTHING: LocalProjectRemoval = { scheduleCount: 0, isRunning: false };
