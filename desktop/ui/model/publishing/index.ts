/** Publishing a project to the server: where a version may run, how far it is, and what the user reads. */
export {
  assertWorkflowExecutionTargetsSourceMode,
  createDefaultWorkflowVersionExecutionTargets,
  createExecutionTargetCliArgs,
  normalizeWorkflowVersionExecutionTargets,
  readWorkflowVersionExecutionTargets,
} from "./execution-targets.ts";
export {
  createPublishProgress,
  createPublishRequestId,
  PUBLISH_STEPS,
  readPublishStepPhase,
  resolveStepState,
  type PublishPhase,
  type PublishProgress,
  type PublishStep,
  type PublishStepState,
} from "./publish-progress.ts";
export {
  createPublishFailureText,
  createPublishI18nText,
  createPublishRawText,
  formatPreparationStage,
  formatPublishCancelledMessage,
  formatPublishCancelledTitle,
  formatPublishProgressText,
  type PreparationStage,
  type PublishText,
} from "./publish-text.ts";
