export {
  createWorkflowUploadPlan,
  readWorkflowIgnoreFile,
  readWorkflowUploadUtf8File,
  type WorkflowUploadPlan,
} from "./plan.ts";
export {
  createWorkflowUploadMatcher,
  createWorkflowUploadPortablePathKey,
  hasWorkflowIgnoreRules,
  normalizeWorkflowUploadPath,
  WORKFLOW_IGNORE_FILE,
} from "./rules.ts";
