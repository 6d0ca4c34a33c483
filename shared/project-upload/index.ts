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
  joinWorkflowIgnoreRules,
  normalizeWorkflowUploadPath,
  WORKFLOW_IGNORE_FILE,
  type WorkflowUploadMatcher,
} from "./rules.ts";
