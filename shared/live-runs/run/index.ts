export {
  applyRuntimeEventToRunRecord,
  applyRuntimeEventsToRunRecord,
  type RuntimeEventContext,
} from "./apply-event.ts";
export {
  createInMemoryLocalRunRecord,
  createLiveLocalRunRecord,
  createResumingWaitingRunRecord,
} from "./create-record.ts";
export {
  readLocalRunFailureMessage,
  readReportErrMessage,
  readReportWorkflowError,
  readRuntimeFailureMessage,
  readWorkflowErrorMessage,
  withFailureDetails,
} from "./failure-messages.ts";
export { finalizeRunningRuntimeNodes } from "./nodes.ts";
export { createFallbackLocalRunReport, withRunReport } from "./reported-run.ts";
export {
  readReportConversationId,
  readReportConversationTitle,
  readReportTokenUsage,
} from "./report-conversation.ts";
export { readOutputItemsFromReport } from "./report-outputs.ts";
export {
  createPendingRunId,
  isEntryOfRun,
  isPendingRunOf,
  isRunRecordMatch,
  readWorkflowRunRequestId,
} from "./run-ids.ts";
export { readScheduleSourceFromLocalRun } from "./schedule-source.ts";
export {
  EVENT_STATUSES,
  isRunOpen,
  isWorkflowRunStatusValue,
  mapConversationRunStatus,
  readRunEnd,
  readTerminalWorkflowRunStatus,
} from "./status.ts";
export { normalizeTokenCount, normalizeTokenUsageAggregate } from "./token-usage.ts";
export { finalizeRunningTimers } from "./timers.ts";
