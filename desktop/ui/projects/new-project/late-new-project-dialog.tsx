import { lazy } from "react";
import { useTranslation } from "react-i18next";
import { LateDialog } from "../../kit/late-view/index.ts";
import type { NewProjectDialogProps } from "./new-project-dialog.tsx";

const Dialog = lazy(async () => ({
  default: (await import("./new-project-dialog.tsx")).NewProjectDialog,
}));

/** Is open for as long as it is mounted. The examples come with it, and not before. */
export function NewProjectDialog(props: NewProjectDialogProps) {
  const { t } = useTranslation("desktop");
  return (
    <LateDialog label={t("newProject")} onClose={props.onClose}>
      <Dialog {...props} />
    </LateDialog>
  );
}
