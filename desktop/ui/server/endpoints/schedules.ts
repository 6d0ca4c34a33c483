/*
 * Describes the requests for a project's schedules: listing, making, changing, deleting and firing
 * them, and reading their fires. Each signal comes from limitWait, whose 30 seconds start when the
 * exchange is built, not when it is sent, so an exchange should be built anew for each request.
 * Listing the schedules, making and changing one can also be given up by the caller; the others
 * have the time limit alone.
 */
import type { WorkflowScheduleInput } from "@orvanta/shared/schedules";
import type { WorkflowScheduleFire, WorkflowScheduleRecord } from "../../../host/store/types.ts";
import {
  limitWait,
  path,
  withJson,
  withQuery,
  type Cancellable,
  type Exchange,
} from "../exchange.ts";

/** Each ends after a while: until then nothing else can be done to the schedules of the project. */
export const scheduleEndpoints = {
  listWorkflowSchedules: (
    workflow: string,
    options: Cancellable = {},
  ): Exchange<WorkflowScheduleRecord[]> => ({
    path: path`/api/workflows/${workflow}/schedules`,
    signal: limitWait(options),
  }),
  createWorkflowSchedule: (
    workflow: string,
    input: WorkflowScheduleInput,
    options: Cancellable = {},
  ): Exchange<WorkflowScheduleRecord> => ({
    path: path`/api/workflows/${workflow}/schedules`,
    ...withJson("POST", input),
    signal: limitWait(options),
  }),
  // Takes the same input as making one; which schedule is meant stands in the address alone.
  updateWorkflowSchedule: (
    workflow: string,
    scheduleId: string,
    input: WorkflowScheduleInput,
    options: Cancellable = {},
  ): Exchange<WorkflowScheduleRecord> => ({
    path: path`/api/workflows/${workflow}/schedules/${scheduleId}`,
    ...withJson("PUT", input),
    signal: limitWait(options),
  }),
  deleteWorkflowSchedule: (workflow: string, scheduleId: string): Exchange<unknown> => ({
    path: path`/api/workflows/${workflow}/schedules/${scheduleId}`,
    method: "DELETE",
    signal: limitWait({}),
  }),
  runWorkflowScheduleNow: (
    workflow: string,
    scheduleId: string,
  ): Exchange<WorkflowScheduleFire> => ({
    path: path`/api/workflows/${workflow}/schedules/${scheduleId}/run`,
    method: "POST",
    signal: limitWait({}),
  }),
  // Without a limit the address ends in ?limit=50; a 0 would be sent too, since withQuery drops
  // only empty values.
  listWorkflowScheduleFires: (
    workflow: string,
    scheduleId: string,
    limit = 50,
  ): Exchange<WorkflowScheduleFire[]> => ({
    path: withQuery(path`/api/workflows/${workflow}/schedules/${scheduleId}/fires`, { limit }),
    signal: limitWait({}),
  }),
};
