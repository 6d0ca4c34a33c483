/** The projects of the page: their list, their structure, their tools, and what the tool says of them. */
export {
  parseOrvantaCliResponse,
  parseLastJsonObject,
  isWorkflowMissingResponse,
} from "./cli-response.ts";
export { createWorkflowEntrypointScopeKey } from "./entrypoint-scope.ts";
export { listLocalProjectsForStore } from "./local-lists.ts";
export { rebindManagedFileWorkflowId } from "./rebind-workflow-id.ts";
export { normalizeLocalWorkflowStructure, readStructureFailure } from "./structure.ts";
export {
  mergeProjectSummaries,
  selectProjectSummarySource,
  projectUsesExecutor,
} from "./summaries.ts";
export {
  readToolPermissionPolicy,
  resolveWorkflowToolPermissionPolicies,
} from "./tool-permissions.ts";
export type * from "./types.ts";
