/** Where a project of this machine begins: with an example that runs at once. */
export { NewProjectDialog } from "./late-new-project-dialog.tsx";
