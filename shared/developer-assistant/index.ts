/** The built-in project that works on the user's other projects and folders: what host and page both know of it. */
export { DEVELOPER_ASSISTANT_BUILTIN_ID, isDeveloperAssistantProject } from "./project.ts";
export type * from "./links.ts";
export { readAssistantTarget, type WorkspaceTarget } from "./target.ts";
export {
  DEVELOPER_ASSISTANT_HOST_CONFIGURATION_TOOL_ID,
  filterDeveloperAssistantTools,
  shouldLoadDeveloperAssistantTool,
} from "./tools.ts";
