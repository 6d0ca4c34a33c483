/** The runs that the page shows: their records, what each runtime event does to them, and their texts. */
export {
  readWorkflowErrorMessage,
  readReportErrMessage,
  readReportWorkflowError,
  readLocalRunFailureMessage,
  readRuntimeFailureMessage,
} from "./failure-messages.ts";
export { hydrateLocalRunRecordIfNeeded } from "./hydrate-record.ts";
export { formatRunStatusLabel, getRunStatusTone } from "./labels.ts";
export { applyRuntimeEventToRunRecord, applyRuntimeEventsToRunRecord } from "./live/apply-event.ts";
export {
  isMergeableRuntimeOutputDeltaEvent,
  getRuntimeDeltaEventKey,
  mergeRuntimeDeltaEvents,
} from "./live/deltas.ts";
export { normalizeWorkflowRunRecord, normalizeLocalRunRecords } from "./normalize-record.ts";
export { rebindLocalRunRecordsState, clearLocalRunStorageReportsForRebind } from "./rebind.ts";
export {
  readReportConversationId,
  readReportConversationTitle,
  readReportTokenUsage,
} from "./report-conversation.ts";
export {
  readOutputItemsFromReport,
  readRunDiagnosticMarkdown,
  readCopyableRunContent,
} from "./report-outputs.ts";
export { createPendingRunId, isRunRecordMatch, readWorkflowRunRequestId } from "./run-ids.ts";
export {
  mergeRunSummaries,
  removeTransientRunSummaries,
  summarizeRunRecord,
  upsertLocalRunRecord,
} from "./run-lists.ts";
export {
  createLiveLocalRunRecord,
  createFailedLocalRunRecord,
  createCancelledLocalRunRecord,
  createResumingWaitingRunRecord,
  createFallbackLocalRunReport,
} from "./run-records.ts";
export {
  findRuntimeEventRunRecord,
  createLiveRunCachePatch,
  createVisibleRunPatch,
  type ShownRunsState,
} from "./shown-runs.ts";
export { mapConversationRunStatus, readTerminalWorkflowRunStatus } from "./status.ts";
export {
  readLocalRunStorageReportGeneration,
  type LocalRunStorageReports,
} from "./stored-reports.ts";
export {
  normalizeTokenUsageAggregate,
  formatTokenUsageCompact,
  formatTokenUsageDetails,
} from "./token-usage.ts";
export type * from "./types.ts";
export { isWorkflowExecutionReportWire } from "./wire.ts";
