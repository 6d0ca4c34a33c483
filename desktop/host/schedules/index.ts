/** Runs workflows when their schedules fall due. */
export { scheduleOperationError } from "./errors.ts";
export { localWorkflowInputsToArgs } from "./run-arguments.ts";
export {
  executeLocalWorkflowSchedule,
  prepareLocalWorkflowScheduleRun,
  type ScheduledRunHost,
} from "./scheduled-runs.ts";
export { LocalWorkflowScheduler } from "./scheduler.ts";
export type * from "./types.ts";
