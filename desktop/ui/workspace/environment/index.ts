/** The variables with which the runs of a local project begin. */
export { ProjectEnvDialog, type ProjectEnvDialogProps } from "./project-env-dialog.tsx";
