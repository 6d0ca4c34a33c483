/** Runs the workflows of local projects, and keeps what becomes of them. */
export { restoreLeftRuns } from "./left-runs.ts";
export type { LiveLocalRun } from "./live-run.ts";
export { LiveRuns } from "./live-runs.ts";
export { createLocalRunAnswer, withShortLogs } from "./page-records.ts";
export {
  cancelLocalWorkflowUserInput,
  runLocalProject,
  startLocalRun,
  submitLocalWorkflowUserInput,
} from "./run-requests.ts";
export type * from "./types.ts";
