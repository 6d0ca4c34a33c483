/** The runs that the page shows: their records, what each runtime event does to them, and their texts. */
export {
  applyRuntimeEventToRunRecord,
  applyRuntimeEventsToRunRecord,
  createFallbackLocalRunReport,
  createInMemoryLocalRunRecord,
  createLiveLocalRunRecord,
  createPendingRunId,
  isCancellationReason,
  isRunOpen,
  isRunRecordMatch,
  normalizeTokenUsageAggregate,
  readAnswerEnd,
  readLocalRunFailureMessage,
  readOutputItemsFromReport,
  readReportConversationId,
  readReportConversationTitle,
  readReportWorkflowError,
  readWorkflowRunRequestId,
  withFailureDetails,
} from "@orvanta/shared/live-runs";
export { hydrateLocalRunRecordIfNeeded } from "./hydrate-record.ts";
export {
  formatDiagnosticViewActionLabel,
  formatDiagnosticViewLabel,
  formatRunFallbackMessage,
  formatRunStatusLabel,
  getRunStatusTone,
} from "./labels.ts";
export {
  isMergeableRuntimeOutputDeltaEvent,
  getRuntimeDeltaEventKey,
  mergeRuntimeDeltaEvents,
} from "./deltas.ts";
export {
  normalizeWorkflowRunRecord,
  normalizeLocalRunRecords,
  normalizeStoredRuns,
} from "./normalize-record.ts";
export {
  clearLocalRunStorageReportsForRebind,
  rebindLocalRunRecordsState,
  rebindSelectedRunRecord,
} from "./rebind.ts";
export {
  hasCopyableRunContent,
  readCopyableRunContent,
  readRunDiagnosticMarkdown,
} from "./report-outputs.ts";
export {
  compareRunsByCreatedAtDesc,
  cutRunList,
  mergeRunRecordsById,
  mergeRunSummaries,
  removeTransientRunSummaries,
  RUN_LIST_LENGTH,
  summarizeLocalRunRecords,
  summarizeRunRecord,
  upsertLocalRunRecord,
} from "./run-lists.ts";
export { createFailedLocalRunRecord, createCancelledLocalRunRecord } from "./run-records.ts";
export {
  abortServerRun,
  abortServerRuns,
  clearServerRunAbortController,
  createServerRunAbortController,
} from "./server-runs.ts";
export {
  findProjectOfRun,
  findRuntimeEventRunRecord,
  findSettledRuns,
  createLiveRunCachePatch,
  createRunForgettingPatch,
  createRunRemovalPatch,
  createVisibleRunPatch,
  readOpenRuns,
  type ShownRunsState,
} from "./shown-runs.ts";
export {
  isStoredLocalRun,
  type LocalRunStorageReport,
  type LocalRunStorageReports,
} from "./stored-reports.ts";
export {
  formatTokenUsageCompact,
  formatTokenUsageDetails,
  formatTokenUsageTooltipRows,
  hasTokenUsage,
} from "./token-usage.ts";
export type * from "./types.ts";
export { isWorkflowExecutionReportWire, isWorkflowUserInputRequest } from "./wire.ts";
