export {
  WORKFLOW_RUNTIME_LOCALE_ENV,
  WORKFLOW_RUNTIME_PLATFORM_ENV,
  getEnv,
  getRuntimeLocale,
  getRuntimePlatform,
  isCli,
  isDesktop,
  isWeb,
  normalizeRuntimeLocale,
  normalizeRuntimePlatform,
  type WorkflowRuntimeLocale,
  type WorkflowRuntimePlatform,
} from "./environment.ts";
export {
  installWorkflowRuntimeGlobal,
  workflowRuntimeApi,
  type WorkflowRuntimeApi,
} from "./runtime-api.ts";
