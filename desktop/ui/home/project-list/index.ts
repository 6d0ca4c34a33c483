/** The projects that the user has opened on this machine. */
export { OpenFolderButton } from "./open-folder-button.tsx";
export { ProjectList } from "./project-list.tsx";
