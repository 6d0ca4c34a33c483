/** The dialog behind every new project of this machine, whatever it is made of. */
export { CreateProjectDialog } from "./create-project-dialog.tsx";
