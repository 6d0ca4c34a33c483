/** What the tools of a project may do in its next run. */
export { ToolPermissionPanel } from "./tool-permission-panel.tsx";
