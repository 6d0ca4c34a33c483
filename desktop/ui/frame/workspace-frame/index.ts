/** What stands around the views of an open project or folder. */
export { WorkspaceFrame } from "./workspace-frame.tsx";
