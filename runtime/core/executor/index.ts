export {
  defineWorkflowEntrypoint,
  defineWorkflowExecutor,
  WORKFLOW_ENTRYPOINT_ID_PATTERN,
} from "./definition.ts";
export {
  assertWorkflowParamDefinitions,
  isWorkflowDateParamControl,
  readWorkflowParamDefinitionError,
} from "./param-rules.ts";
export {
  isConversationProjectType,
  LEGACY_EXECUTOR_FIELDS,
  resolveExecutorDefinition,
  resolveExecutorExecution,
  resolveRuntimeExecutorProjectType,
  type ResolvedExecutorDefinition,
  type ResolvedWorkflowExecution,
} from "./resolve.ts";
export type * from "./types.ts";
