import type { WorkflowScheduleInput } from "@orvanta/shared/schedules";
import type { WorkflowScheduleFire, WorkflowScheduleRecord } from "../../../host/store/types.ts";
import { path, withJson, withQuery, type Exchange } from "../exchange.ts";

export const scheduleEndpoints = {
  listWorkflowSchedules: (workflow: string): Exchange<WorkflowScheduleRecord[]> => ({
    path: path`/api/workflows/${workflow}/schedules`,
  }),
  createWorkflowSchedule: (
    workflow: string,
    input: WorkflowScheduleInput,
  ): Exchange<WorkflowScheduleRecord> => ({
    path: path`/api/workflows/${workflow}/schedules`,
    ...withJson("POST", input),
  }),
  updateWorkflowSchedule: (
    workflow: string,
    scheduleId: string,
    input: WorkflowScheduleInput,
  ): Exchange<WorkflowScheduleRecord> => ({
    path: path`/api/workflows/${workflow}/schedules/${scheduleId}`,
    ...withJson("PUT", input),
  }),
  deleteWorkflowSchedule: (workflow: string, scheduleId: string): Exchange<unknown> => ({
    path: path`/api/workflows/${workflow}/schedules/${scheduleId}`,
    method: "DELETE",
  }),
  runWorkflowScheduleNow: (
    workflow: string,
    scheduleId: string,
  ): Exchange<WorkflowScheduleFire> => ({
    path: path`/api/workflows/${workflow}/schedules/${scheduleId}/run`,
    method: "POST",
  }),
  listWorkflowScheduleFires: (
    workflow: string,
    scheduleId: string,
    limit = 50,
  ): Exchange<WorkflowScheduleFire[]> => ({
    path: withQuery(path`/api/workflows/${workflow}/schedules/${scheduleId}/fires`, { limit }),
  }),
};
