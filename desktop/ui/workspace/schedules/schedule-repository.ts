import type { WorkflowScheduleInput } from "@orvanta/shared/schedules";
import type { WorkflowScheduleFire, WorkflowScheduleRecord } from "../../../host/store/types.ts";

/** The schedules of one project, wherever they are kept. A failure says what the user is to read. */
export interface WorkflowScheduleRepository {
  list(): Promise<WorkflowScheduleRecord[]>;
  create(input: WorkflowScheduleInput): Promise<unknown>;
  update(scheduleId: string, input: WorkflowScheduleInput): Promise<unknown>;
  delete(scheduleId: string): Promise<unknown>;
  runNow(scheduleId: string): Promise<WorkflowScheduleFire>;
  /** Newest first. */
  listFires(scheduleId: string, limit: number): Promise<WorkflowScheduleFire[]>;
}

export function createScheduleRepository(workflowId: string): WorkflowScheduleRepository {
  const { orvantaDesktop: host } = window;
  return {
    list: () => host.listLocalWorkflowSchedules(workflowId),
    create: (input) => host.createLocalWorkflowSchedule(workflowId, input),
    update: (id, input) => host.updateLocalWorkflowSchedule(workflowId, id, input),
    delete: (id) => host.deleteLocalWorkflowSchedule(workflowId, id),
    runNow: (id) => host.runLocalWorkflowSchedule(workflowId, id),
    listFires: (id, limit) => host.listLocalWorkflowScheduleFires(workflowId, id, limit),
  };
}

/** What made a schedule as it is. */
export function toScheduleInput(schedule: WorkflowScheduleInput): WorkflowScheduleInput {
  const { name, enabled, resolvedTarget, entrypointId, timezone, trigger, paramValues } = schedule;
  return { name, enabled, resolvedTarget, entrypointId, timezone, trigger, paramValues };
}
