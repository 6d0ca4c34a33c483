/** Brings a project of the server onto this machine. */
export { ServerProjectLocalizeDialog } from "./server-project-localize-dialog.tsx";
