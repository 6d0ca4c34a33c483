/** When a project runs by itself. */
export { WorkflowSchedulesWorkspace } from "./schedules-workspace.tsx";
