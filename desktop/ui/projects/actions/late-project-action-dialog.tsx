import { lazy } from "react";
import { useTranslation } from "react-i18next";
import { LateDialog } from "../../kit/late-view/index.ts";
import type { ProjectActionDialogProps } from "./project-action-dialog.tsx";

const Dialog = lazy(async () => ({
  default: (await import("./project-action-dialog.tsx")).ProjectActionDialog,
}));

/** Is open for as long as it is mounted. The dialogs come with the first one, and not before. */
export function ProjectActionDialog(props: ProjectActionDialogProps) {
  const { t } = useTranslation("desktop");
  return (
    <LateDialog label={t("projectActions")} onClose={props.onClose}>
      <Dialog {...props} />
    </LateDialog>
  );
}
