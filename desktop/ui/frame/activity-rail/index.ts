/** Leads to the views of the open project or folder. */
export { WorkspaceActivityRail } from "./activity-rail.tsx";
