export {
  cloneError,
  cloneNodeExecutionReport,
  cloneNodeMetadata,
  cloneOutputReport,
  cloneTimerRecord,
  cloneUserInputRequest,
  cloneUserInputResolved,
} from "./copies.ts";
export {
  createWorkflowExecutionReport,
  type WorkflowExecutionReportOptions,
} from "./execution-report.ts";
export {
  createWorkflowExecutorOutput,
  normalizeWorkflowOutputItem,
  normalizeWorkflowOutputPayload,
  readPayloadErrCode,
  readPayloadErrMessage,
} from "./output-payload.ts";
export {
  createReportedWorkflowResult,
  readWorkflowResultErrCode,
  readWorkflowResultError,
  readWorkflowResultMessage,
  resolveWorkflowResultStatus,
  resolveWorkflowRunStatus,
} from "./result.ts";
export type * from "./types.ts";
