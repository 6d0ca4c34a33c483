/*
 * Answers requests about schedules by passing them to the host's scheduler. Creating and updating
 * first look up the project's current id, so that the schedule is stored under that one. The list
 * of switched-off tools bypasses the scheduler and goes straight to its file.
 */
import type { RoomHandlers } from "../bridge/room-handlers.ts";
import { findCurrentProjectId } from "../local-projects/index.ts";
import { writeDisabledTools } from "./disabled-tools.ts";
import type { HostSchedules } from "./host-schedules.ts";
import type { ScheduleOperations } from "./operations.ts";

export function createScheduleHandlers({
  schedules,
  options,
}: {
  schedules: HostSchedules;
  options: { userDataDirectory: string };
}): RoomHandlers<ScheduleOperations> {
  // Looked up at each call, not once: the scheduler is made after the handlers may exist and is
  // dropped at shutdown. Without one the lookup throws, and the request fails with that error.
  const scheduler = () => schedules.getLocalWorkflowScheduler();
  return {
    listLocalWorkflowSchedules: (workflowId) => scheduler().listSchedules(workflowId),
    // A project whose package has got an id goes on under it before anything is stored for it.
    createLocalWorkflowSchedule: async (projectId, input) =>
      scheduler().createSchedule({ workflowId: await findCurrentProjectId(projectId), input }),
    updateLocalWorkflowSchedule: async (projectId, scheduleId, input) =>
      scheduler().updateSchedule({
        workflowId: await findCurrentProjectId(projectId),
        scheduleId,
        input,
      }),
    deleteLocalWorkflowSchedule: (workflowId, scheduleId) =>
      scheduler().deleteSchedule(workflowId, scheduleId),
    runLocalWorkflowSchedule: (workflowId, scheduleId) =>
      scheduler().runNow(workflowId, scheduleId),
    listLocalWorkflowScheduleFires: (workflowId, scheduleId, limit) =>
      scheduler().listFires(workflowId, scheduleId, limit),
    // Needs no scheduler, so it also works before one is created and after it has stopped.
    setDisabledTools: (disabled) => writeDisabledTools(options.userDataDirectory, disabled),
  };
}
