/** What the dialogs that make, copy, change and remove a project have in common. */
export { LocalProjectDestinationFields } from "./destination-fields.tsx";
export { loadingForAction } from "./loading-for-action.ts";
export { ErrorText, InfoBlock, ModalShell } from "./modal-shell.tsx";
export { ParentDirectoryField } from "./parent-directory-field.tsx";
export { useParentDirectory } from "./parent-directory.ts";
