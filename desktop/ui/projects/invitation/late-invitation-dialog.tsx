import { lazy } from "react";
import { useTranslation } from "react-i18next";
import { LateDialog } from "../../kit/late-view/index.ts";
import type { ProjectInvitationDialogProps } from "./invitation-dialog.tsx";

const Dialog = lazy(async () => ({
  default: (await import("./invitation-dialog.tsx")).ProjectInvitationDialog,
}));

/** It is gone with all that it knows when it is closed or no longer mounted. */
export function ProjectInvitationDialog(props: ProjectInvitationDialogProps) {
  const { t } = useTranslation("desktop");
  return (
    <LateDialog label={t("joinProject")} onClose={props.onClose}>
      <Dialog {...props} />
    </LateDialog>
  );
}
