/** Runs projects: everything that a run process needs, and nothing that it doesn't. */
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
