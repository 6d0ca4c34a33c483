/*
 * Puts the project info editor into a modal and decides what closing means. While the save is
 * under way, cancelling gives up the wait and leaves the dialog open; otherwise it drops the draft
 * and closes. The modal's own close and the Cancel button take the same path.
 */
import { Pencil } from "lucide-react";
import { useRef } from "react";
import { useTranslation } from "react-i18next";
import { Button } from "../../kit/controls/index.ts";
import type { ProjectSummary } from "../../model/projects/index.ts";
import { leaveServerWait, useDesktopStore } from "../../store/index.ts";
import { loadingForAction, ModalShell } from "../dialog-frame/index.ts";
import { forgetInfoDraft, ProjectInfoEditor } from "../info-editor/index.ts";

interface EditProjectInfoDialogProps {
  project: ProjectSummary;
  onClose(): void;
}

/** The project's description in a dialog, which has no buttons but the editor's own. */
export function EditProjectInfoDialog({ project, onClose }: EditProjectInfoDialogProps) {
  const { t } = useTranslation("desktop");
  // Shared by two children: the editor attaches it to its input, and the modal puts the first
  // focus there.
  const nameInput = useRef<HTMLInputElement>(null);
  const isBusy = useDesktopStore(({ projectAction }) =>
    loadingForAction(projectAction, "local", project.id, "edit-info"),
  );

  /** What was typed stays there when only the wait for the server is given up. */
  function cancel(): void {
    if (isBusy) return leaveServerWait();
    // A finished save doesn't come through here: it calls onClose directly.
    forgetInfoDraft(project);
    onClose();
  }

  return (
    <ModalShell
      width="600px"
      icon={<Pencil />}
      title={t("editProjectInfo")}
      description={t("editProjectInfoDescription")}
      isBusy={isBusy}
      canLeave
      onClose={cancel}
      initialFocusRef={nameInput}
    >
      <ProjectInfoEditor
        project={project}
        nameRef={nameInput}
        actions={<Button onClick={cancel}>{t("cancel")}</Button>}
        onSaved={onClose}
      />
    </ModalShell>
  );
}
