/** What runs and conversations say, and what they ask. */
export { Failure, NotShown, OutputColumn } from "./column/index.ts";
export { OutputItemsContent, TimerRecordsContent } from "./items/index.ts";
export { PendingUserInputOutputCard } from "./questions/index.ts";
export { RunOutputPanel } from "./run-output-panel.tsx";
export {
  RunDurationBadge,
  RunResultActions,
  RunSummaryStrip,
  TokenUsageBadge,
  WorkflowRunActiveCancelButton,
} from "./summary/index.ts";
