import type { WorkflowScheduleInput } from "@orvanta/shared/schedules";
import type { PreviewedWorkflowSchedule, WorkflowScheduleFire } from "../store/index.ts";
import type { DisabledTools } from "./types.ts";

/** The schedules of local projects. */
export interface ScheduleOperations {
  /** Oldest first. */
  listLocalWorkflowSchedules(workflowId: string): Promise<PreviewedWorkflowSchedule[]>;
  createLocalWorkflowSchedule(
    workflowId: string,
    input: WorkflowScheduleInput,
  ): Promise<PreviewedWorkflowSchedule>;
  updateLocalWorkflowSchedule(
    workflowId: string,
    scheduleId: string,
    input: WorkflowScheduleInput,
  ): Promise<PreviewedWorkflowSchedule>;
  deleteLocalWorkflowSchedule(
    workflowId: string,
    scheduleId: string,
  ): Promise<{ deleted: boolean }>;
  /** Runs it at once; the fire is a skipped one while the previous one lasts. */
  runLocalWorkflowSchedule(workflowId: string, scheduleId: string): Promise<WorkflowScheduleFire>;
  /** Newest first; 50 unless told otherwise. */
  listLocalWorkflowScheduleFires(
    workflowId: string,
    scheduleId: string,
    limit?: number,
  ): Promise<WorkflowScheduleFire[]>;
  /** All that are off: none of them acts in the runs of schedules from then on, also while no page is there. */
  setDisabledTools(disabled: DisabledTools[]): Promise<void>;
}

export interface ScheduleEvents {
  /** The schedules of a workflow, or their fires. */
  onLocalWorkflowSchedulesChanged: { workflowId: string };
}
