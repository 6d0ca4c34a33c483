/** The files of the open project or folder: their tree, and the editor for one of them. */
export type { EditorHandle } from "./code-editor/index.ts";
export { FilesWorkspace } from "./files-workspace.tsx";
