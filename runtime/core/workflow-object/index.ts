export {
  installWorkflowRuntimeGlobal,
  workflowRuntimeApi,
  type WorkflowRuntimeApi,
} from "./runtime-api.ts";
