/** The files of the open project or folder: their tree, and the editor for one of them. */
export { FilesWorkspace } from "./files-workspace.tsx";
