/** The variables with which the runs of a local project begin. */
export { ProjectEnvDialog } from "./project-env-dialog.tsx";
