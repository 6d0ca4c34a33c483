/*
 * Loads the publishing dialog on demand and shows a `LateDialog` around it. Only the type is
 * imported directly, so the module itself is fetched at first use. Closing unmounts the dialog,
 * and its local state goes with it.
 */
import { lazy } from "react";
import { useTranslation } from "react-i18next";
import { LateDialog } from "../../kit/late-view/index.ts";
import type { PublishDialogProps } from "./publish-dialog.tsx";

const Dialog = lazy(async () => ({
  default: (await import("./publish-dialog.tsx")).PublishDialog,
}));

/** Comes when it is first opened. */
export function PublishDialog({ open, ...props }: PublishDialogProps & { open: boolean }) {
  const { t } = useTranslation("desktop");
  if (!open) return undefined;
  return (
    <LateDialog label={t("publishNewVersion")} onClose={props.onClose}>
      <Dialog {...props} />
    </LateDialog>
  );
}
