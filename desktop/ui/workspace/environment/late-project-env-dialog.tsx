/*
 * Puts off loading the dialog's code until it is first opened, and mounts it anew for each
 * opening, so edits that weren't saved are gone after closing.
 */
import { lazy } from "react";
import { useTranslation } from "react-i18next";
import { LateDialog } from "../../kit/late-view/index.ts";
import type { ProjectEnvDialogProps } from "./project-env-dialog.tsx";

const Dialog = lazy(async () => ({
  default: (await import("./project-env-dialog.tsx")).ProjectEnvDialog,
}));

/** Comes when it is first opened. */
export function ProjectEnvDialog({ open, onClose }: ProjectEnvDialogProps & { open: boolean }) {
  // Stands before the early return, since hooks must run on every render.
  const { t } = useTranslation("desktop");
  if (!open) return undefined;
  return (
    <LateDialog label={t("projectEnvVariables")} onClose={onClose}>
      <Dialog onClose={onClose} />
    </LateDialog>
  );
}
