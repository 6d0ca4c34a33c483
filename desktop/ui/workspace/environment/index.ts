/** The variables with which the runs of a local project begin. */
export { ProjectEnvDialog } from "./late-project-env-dialog.tsx";
