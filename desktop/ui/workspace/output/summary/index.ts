/** What is said of a run as a whole, and done with its result. */
export { WorkflowRunActiveCancelButton } from "./active-cancel-button.tsx";
export { RunDurationBadge } from "./run-duration-badge.tsx";
export { readRunErrorMessage } from "./run-error-message.ts";
export { RunResultActions } from "./run-result-actions.tsx";
export { RunSummaryStrip } from "./run-summary-strip.tsx";
export { TokenUsageBadge } from "./token-usage-badge.tsx";
