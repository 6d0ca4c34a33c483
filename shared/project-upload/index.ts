export {
  createWorkflowUploadPlan,
  readWorkflowUploadUtf8File,
  type WorkflowUploadFile,
  type WorkflowUploadPlan,
} from "./plan.ts";
export {
  createWorkflowUploadMatcher,
  createWorkflowUploadPortablePathKey,
  hasWorkflowIgnoreRules,
  normalizeWorkflowUploadPath,
  WORKFLOW_IGNORE_FILE,
  type WorkflowUploadMatcher,
  type WorkflowUploadPathOptions,
} from "./rules.ts";
