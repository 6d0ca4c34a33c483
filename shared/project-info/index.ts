export {
  createDefaultWorkflowProjectInfo,
  normalizeWorkflowProjectInfo,
  PROJECT_INFO_ID_PATTERN,
  readWorkflowProjectInfo,
  writeWorkflowProjectInfo,
  type ProjectPlatformSupport,
  type WorkflowProjectInfo,
} from "./info.ts";
export {
  WORKFLOW_PROJECT_DECLARATION_DEFINITIONS,
  WORKFLOW_PROJECT_PLATFORM_DEFINITIONS,
  type ProjectInfoIdDefinition,
} from "./known-ids.ts";
export {
  listWorkflowProjectSearchNames,
  matchesWorkflowProjectSearch,
  resolveWorkflowProjectName,
} from "./names.ts";
