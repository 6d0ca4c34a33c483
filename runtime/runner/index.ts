/**
 * Runs projects: everything that a run process needs of this library, and nothing that it doesn't, for
 * every run pays for what it loads. `orvanta` itself offers the same and everything else.
 */
export { createWorkflowFailure } from "../base/errors/index.ts";
export type * from "../core/events/index.ts";
export type * from "../core/report/index.ts";
export { formatBriefJson } from "../base/safe-json/index.ts";
export type * from "../core/tool-permissions/types.ts";
export type * from "../core/user-input/types.ts";
export {
  readLocalWorkflowName,
  resolveLocalWorkflowLocation,
  resolveWorkflowLocation,
  type WorkflowLocation,
} from "./location.ts";
export {
  resolveLocalWorkflowParams,
  runLocalWorkflowWithReport,
  type LocalWorkflowRunOptions,
  type WorkflowParamResolveRequest,
} from "./local.ts";
export { diagnoseModuleImportError, readWorkflowDeclaredDependencies } from "./missing-module.ts";
export type { WorkflowRunOptions } from "./options.ts";
export { readPackageJson } from "./package-json.ts";
export { formatWorkflowExecutionJson } from "./report-json.ts";
export { RESUME_RUNTIME_EVENT_AFTER_REQUEST_ID } from "./resume-filter.ts";
export { createCliOutputStreamHooks } from "./terminal-output.ts";
export { parseToolPermissionPoliciesJson } from "./tool-policies.ts";
export { registerTypeScriptModules } from "./typescript-modules.ts";
export { runWorkspaceWorkflowWithReport, type WorkspaceWorkflowRunOptions } from "./workspace.ts";
