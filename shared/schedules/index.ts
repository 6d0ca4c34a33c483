/** When schedules fire and what they run: the checks and the search that run process, host and page share. */
export {
  createWorkflowScheduleLocalizedError,
  type WorkflowScheduleLocalizedError,
} from "./errors.ts";
export { validateFiveFieldCron } from "./cron.ts";
export { validateWorkflowScheduleTimezone } from "./time-zones.ts";
export {
  parseWorkflowScheduleTrigger,
  WORKFLOW_SCHEDULE_MAX_INTERVAL_MINUTES,
  WORKFLOW_SCHEDULE_MAX_WINDOWS,
  type WorkflowScheduleTrigger,
  type WorkflowScheduleWindow,
  type WorkflowScheduleWindowTrigger,
} from "./triggers.ts";
export {
  parseWorkflowSchedulePresets,
  WORKFLOW_SCHEDULE_MAX_PRESETS,
  WORKFLOW_SCHEDULE_NAME_MAX_LENGTH,
  WORKFLOW_SCHEDULE_PRESET_ID_PATTERN,
  type WorkflowSchedulePreset,
} from "./presets.ts";
export { parseWorkflowScheduleInput, type WorkflowScheduleInput } from "./inputs.ts";
export { validateWorkflowScheduleParamValues } from "./param-values.ts";
export {
  getNextWorkflowScheduleOccurrence,
  isWorkflowScheduleFireMissed,
  listNextWorkflowScheduleOccurrences,
  previewWorkflowSchedule,
  type WorkflowSchedulePreview,
} from "./occurrences.ts";
