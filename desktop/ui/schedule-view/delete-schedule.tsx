/*
 * Asks for confirmation before a schedule is deleted. Submitting the dialog calls the desktop
 * bridge and then onClose, cancelling calls onClose alone; the list of schedules is not touched
 * here.
 */
import { useTranslation } from "react-i18next";
import type { PreviewedWorkflowSchedule } from "../../host/store/types.ts";
import { showError } from "../store/index.ts";
import { Button, Dialog } from "../widgets/index.ts";

interface DeleteScheduleProps {
  schedule: PreviewedWorkflowSchedule;
  onClose(): void;
}

export function DeleteSchedule({ schedule, onClose }: DeleteScheduleProps) {
  const { t } = useTranslation("common", { keyPrefix: "schedule" });
  const { id, workflowId, name } = schedule;

  async function remove(): Promise<void> {
    // A failure is caught before the next line, so the dialog closes in either case and the error
    // is shown by the store.
    await window.orvantaDesktop.deleteLocalWorkflowSchedule(workflowId, id).catch(showError);
    onClose();
  }

  return (
    <Dialog
      title={t("deleteConfirmTitle")}
      onClose={onClose}
      onSubmit={() => void remove()}
      actions={
        <>
          <Button type="submit" variant="primary">
            {t("deleteAction")}
          </Button>
          <Button onClick={onClose}>{t("cancel")}</Button>
        </>
      }
    >
      <p>{t("deleteConfirmDescription", { name })}</p>
    </Dialog>
  );
}
