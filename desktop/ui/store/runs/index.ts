/** Runs of the open project. */
export { checkQuestion, followListedRuns } from "./answered-elsewhere.ts";
export { cancelWorkflowRun, stopRun } from "./cancel-run.ts";
export {
  changeEntrypointDraft,
  changeQuestionDraft,
  forgetQuestionDraft,
  selectQuestionOwner,
  setExpandedEntrypoints,
  wasStartedWithFiles,
} from "./entered-values.ts";
export { takeOverDrafts } from "./kept-drafts.ts";
export { loadRunLogs } from "./run-logs.ts";
export { resumeLiveRuns, resumeServerAnswer } from "./live-runs.ts";
export { createPendingRun, type RunActionOptions, type RunRequest } from "./request.ts";
export { run, startRun } from "./run.ts";
export {
  enqueueLocalRuntimeEvent,
  holdRuntimeEvents,
  releaseRuntimeEvents,
} from "./runtime-events.ts";
export { cancelPendingUserInputRun, submitUserInput } from "./user-input.ts";
