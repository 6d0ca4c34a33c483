/** The runs that the page shows: their records, what each runtime event does to them, and their texts. */
export * from "./failure-messages.ts";
export * from "./hydrate-record.ts";
export * from "./labels.ts";
export * from "./live/apply-event.ts";
export * from "./live/deltas.ts";
export { finalizeRunningRuntimeNodes } from "./live/nodes.ts";
export { upsertLiveOutputEvent } from "./live/outputs.ts";
export * from "./live/timers.ts";
export * from "./normalize-record.ts";
export * from "./rebind.ts";
export * from "./report-conversation.ts";
export * from "./report-outputs.ts";
export {
  createPendingRunId,
  getRuntimeEventRunId,
  isRunRecordMatch,
  readWorkflowRunRequestId,
} from "./run-ids.ts";
export {
  mergeRunRecordsById,
  mergeRunSummaries,
  removeTransientRunSummaries,
  summarizeLocalRunRecords,
  summarizeRunRecord,
  upsertLocalRunRecord,
} from "./run-lists.ts";
export * from "./run-records.ts";
export * from "./server-runs.ts";
export * from "./shown-runs.ts";
export {
  isTerminalWorkflowRunStatus,
  isWorkflowRunStatusValue,
  mapConversationRunStatus,
  readReportErrCode,
  readReportWorkflowRunStatus,
  readTerminalWorkflowRunStatus,
} from "./status.ts";
export * from "./stored-reports.ts";
export * from "./token-usage.ts";
export type * from "./types.ts";
export * from "./wire.ts";
