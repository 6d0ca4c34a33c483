export { readWorkflowSchedulePresets } from "./schedule-presets.ts";
export { inspectLocalWorkflowStructure, inspectWorkspaceWorkflowStructure } from "./structure.ts";
export type { WorkflowProjectStructure } from "../../inspection/index.ts";
