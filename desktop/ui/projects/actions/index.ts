/** The dialogs in which a project is copied, changed and taken off the list. */
export { ProjectActionDialog } from "./late-project-action-dialog.tsx";
export type { ProjectDialogRequest } from "./project-action-dialog.tsx";
