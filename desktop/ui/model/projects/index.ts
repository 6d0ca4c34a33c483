/** The projects of the page: their list, their structure, their tools, and what the tool says of them. */
export {
  parseOrvantaCliResponse,
  parseLastJsonObject,
  isWorkflowMissingResponse,
} from "./cli-response.ts";
export {
  createWorkflowEntrypointScopeKey,
  isServerScopeKey,
  readScopeWorkflowId,
  rebindEntrypointScopes,
} from "./entrypoint-scope.ts";
export { readListedProjects } from "./listed-projects.ts";
export { removeLocalProject, replaceLocalProject, replaceReboundLocalProject } from "./lists.ts";
export { listLocalProjectsForStore, listLocalWorkspaceFoldersForStore } from "./local-lists.ts";
export { hasSameContent, keepOthersChanges } from "./others-changes.ts";
export {
  createProjectAppCardDraft,
  getProjectCard,
  getProjectDisplayName,
  getProjectInfo,
  listProjectDeclarationLabels,
  listProjectPlatformLabels,
  matchesProjectSearch,
  type ProjectLabel,
} from "./presentation.ts";
export { rebindManagedFileWorkflowId } from "./rebind-workflow-id.ts";
export { normalizeLocalWorkflowStructure, readStructureFailure } from "./structure.ts";
export {
  isConversationOpen,
  isConversationStructureEnabled,
  isTokenUsageStructureDisplayEnabled,
  readStructureReport,
  readWorkflowStructureDefaultEntrypoint,
  readWorkflowStructureEntrypoint,
  readWorkflowStructureEntrypoints,
  readWorkflowStructureParams,
} from "./structure-report.ts";
export {
  createLocalProjectSummary,
  createWorkflowLoadIssues,
  findOpenFolder,
  findOpenProject,
  mergeProjectSummaries,
  selectProjectSummarySource,
  projectUsesExecutor,
} from "./summaries.ts";
export {
  listDisabledTools,
  readToolPermissionPolicies,
  resolveWorkflowToolPermissionPolicies,
  sanitizeWorkflowToolPermissionPolicies,
  sanitizeWorkflowToolPermissionPolicyShape,
} from "./tool-permissions.ts";
export type * from "./types.ts";
