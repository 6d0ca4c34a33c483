/** Runs workflows when their schedules fall due. */
export { createScheduleHandlers } from "./handlers.ts";
export { HostSchedules } from "./host-schedules.ts";
export { localWorkflowInputsToArgs } from "./run-arguments.ts";
